import { expect, test } from 'vitest'
import { sanitizeHtml } from '@/services/sanitize'
import { toLinkAddress, toVideoAddress } from './addresses'

test.each([
  ['escola.example/sobre', 'http://escola.example/sobre'],
  ['escola.example/?volta=http://a.example', 'http://escola.example/?volta=http://a.example'],
  ['localhost:8080/a', 'http://localhost:8080/a'],
  [' https://escola.example ', 'https://escola.example'],
  ['mailto:ana@escola.example', 'mailto:ana@escola.example'],
  ['ana@escola.example', 'mailto:ana@escola.example'],
  ['tel:1130000000', 'tel:1130000000'],
  ['#/courses/7', '#/courses/7'],
  ['javascript:alert(1)', 'about:blank'],
  ['data:text/html,a', 'about:blank'],
])('the link %s leads to %s', (written, address) => {
  expect(toLinkAddress(written)).toBe(address)
})

test.each([
  ['https://www.youtube.com/watch?t=9&v=aB-3_x', 'https://www.youtube.com/embed/aB-3_x'],
  ['youtu.be/aB-3_x?si=1', 'https://www.youtube.com/embed/aB-3_x'],
  ['https://youtube.com/shorts/aB-3_x?feature=share', 'https://www.youtube.com/embed/aB-3_x'],
  ['https://www.youtube.com/live/aB-3_x?si=1', 'https://www.youtube.com/embed/aB-3_x'],
  ['http://vimeo.com/123', 'https://player.vimeo.com/video/123'],
  ['https://vimeo.com/123/a1b2c3?share=copy', 'https://player.vimeo.com/video/123?h=a1b2c3'],
  [
    'https://drive.google.com/file/d/1a-B_c/view?usp=sharing',
    'https://drive.google.com/file/d/1a-B_c/preview',
  ],
  ['https://drive.google.com/open?usp=sharing&id=1a-B_c', 'https://drive.google.com/file/d/1a-B_c/preview'],
  ['http://videos.example/embed/9', 'https://videos.example/embed/9'],
  ['javascript:alert(1)', undefined],
  ['um vídeo', undefined],
  ['', undefined],
])('the video %s plays at %s', (written, address) => {
  expect(toVideoAddress(written)).toBe(address)
  // Else the text would lose the player where it is shown.
  if (address) expect(sanitizeHtml(`<iframe src="${address}"></iframe>`)).toContain(` src="${address}"`)
})
