import { expect, test } from 'vitest'
import { markupTitleOf, plainTitleOf, readDescription, type CourseCard } from '@/domain/courses'
import { hasContent } from '@/helpers/plainText'

test.each([
  ['<p>Para &amp; com</p><p>crianças</p>', 'Para & com\ncrianças'],
  ['Ler<br>Escrever', 'Ler\nEscrever'],
  ['Use <nome da escola>\nSe a<b e c>d', 'Use <nome da escola>\nSe a<b e c>d'],
  ['Ler &amp; escrever', 'Ler & escrever'],
  [null, ''],
])('the description %o reads %o', (stored, text) => expect(readDescription(stored)).toBe(text))

test.each([
  [{ cardType: 'video', title: 'A <b> & C' }, 'A <b> & C', 'A &lt;b&gt; &amp; C'],
  [{ cardType: 'external_activity', title: '<b>A</b> &amp; B' }, 'A & B', '<b>A</b> &amp; B'],
  [{ cardType: 'question', $question: { text: '<p>1 &lt; 2</p>' } }, '1 < 2', '<p>1 &lt; 2</p>'],
  [
    { cardType: 'question', $question: { text: '<p>Leia.</p><p>Quem fala?</p>' } },
    'Leia.\nQuem fala?',
    '<p>Leia.</p><p>Quem fala?</p>',
  ],
  [
    { cardType: 'question', position: 3, $question: { text: '<img src="/a.png">' } },
    'Atividade 3',
    '<img src="/a.png">',
  ],
])('the title of %o', (card, plain, markup) => {
  expect(plainTitleOf(card as CourseCard)).toBe(plain)
  expect(markupTitleOf(card as CourseCard)).toBe(markup)
})

test.each([
  ['<p><br></p>', false],
  [null, false],
  ['<p>Ler</p>', true],
  ['<p><img src="/a.png"></p>', true],
])('%o says something: %o', (html, isSeen) => expect(hasContent(html)).toBe(isSeen))
