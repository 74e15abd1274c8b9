import { expect, test } from 'vitest'
import { extractYoutubeId } from './extractYoutubeId'

test.each([
  ['https://www.youtube.com/watch?v=abc_DEF-1&t=5', 'abc_DEF-1'],
  ['https://youtu.be/xyz?t=3', 'xyz'],
  ['https://www.youtube.com/embed/xyz', 'xyz'],
  ['https://www.youtube.com/v/xyz', 'xyz'],
  ['<https://img.youtube.com/vi/xyz/0.jpg>', 'xyz'],
  ['https://vimeo.com/12345', false],
  ['', false],
  [undefined, false],
])('%s holds the video %s', (link, id) => {
  expect(extractYoutubeId(link)).toBe(id)
})
