// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { joinLines, joinTexts } from './joinTexts'

test.each([
  ['what came meanwhile', '<p>Um!</p><p>Dois</p>', '<p>Um</p><p>Dois</p><p>Três</p>', '<p>Três</p>'],
  ['a text that was written anew', '<p>Um!</p><p>Dois</p>', 'Outro &lt;', 'Outro &lt;'],
  ['nothing that is there', '<p>Um!</p><p>Dois</p>', '<p>Um!</p>', ''],
  [
    'pictures, and no paragraph that is only written otherwise',
    '<p>Um!</p>',
    '<p class="x">Um&nbsp;</p><p><strong>Dois</strong></p><p><img src="a.png"></p>',
    '<p><img src="a.png"></p>',
  ],
  ['nothing of an emptied one', '<p>Um!</p><p>Dois</p>', undefined, ''],
])('a text takes in %s', (_, text, now, added) => {
  expect(joinTexts(text, { before: ['<p>Um</p><p>Dois</p>'], now })).toBe(text + added)
})

test('a text without markup takes in new lines', () => {
  expect(joinLines('1 < 2!', { before: ['1 < 2'], now: '1 < 2\n\nTrês' })).toBe('1 < 2!\nTrês')
})
