import { expect, test } from 'vitest'
import type { CourseAttributes } from '@/domain/courses'
import { attributesOf, joinSettings, readSettings, type CourseSettings } from './courseSettings'

const stored: CourseAttributes = {
  name: 'Leitura',
  description: '<p>Para &amp; com</p><p>crianças</p>',
  percentFinished: 0,
  public: false,
  styleType: 'color',
  styleValue: '#106094',
  instructors: [{ name: 'Ana', thumbUrl: null }],
}
const was = readSettings(stored)

test('markup is read as text, and what was typed as it was typed', () => {
  expect(was.description).toBe('Para & com\ncrianças')
  expect(readSettings({ ...stored, description: 'a <b & c ' }).description).toBe('a <b & c ')
  const sent = { description: { stored: 'use <b>', typed: 'use <b> ' } }
  expect(readSettings({ ...stored, description: 'use <b>' }, sent).description).toBe('use <b> ')
  expect(readSettings({ ...stored, description: 'outra' }, sent).description).toBe('outra')
})

test.each(['Troque <nome>.\nFim', 'O que faz <b>negrito</b>?\n\nE &amp;?', '3 < 4 & 5', ''])(
  'the description %o comes back as it was typed',
  (description) => {
    const sent = attributesOf({ description })
    expect(readSettings({ ...stored, ...sent }).description).toBe(description)
  },
)

const author = (name: string, thumbUrl: string | null = null) => ({ name, thumbUrl })

test.each<
  [string, Partial<CourseSettings>, Partial<CourseSettings>, Partial<CourseSettings>, CourseSettings[]?]
>([
  ['what a colleague has settled shows', {}, { public: true }, { public: true }],
  [
    'what is typed here wins in its own field',
    { name: 'A' },
    { name: 'B', level: 'C' },
    { name: 'A', level: 'C' },
  ],
  [
    'a cover is one value',
    { cover: { styleType: 'color', styleValue: '#fff' } },
    { cover: { styleType: 'gallery', styleValue: 'rocket' } },
    { cover: { styleType: 'color', styleValue: '#fff' } },
  ],
  [
    'authors are joined one by one',
    { instructors: [author('Ana', 'own'), author('Bia')] },
    { instructors: [author('Ana', 'theirs'), author('Caio')] },
    { instructors: [author('Ana', 'own'), author('Bia'), author('Caio')] },
  ],
  ['what went without an answer can be typed back', {}, { name: 'A' }, {}, [{ ...was, name: 'A' }]],
])('%s', (_, mine, theirs, joined, tried) => {
  expect(joinSettings({ was, mine: { ...was, ...mine }, tried }, { ...was, ...theirs })).toEqual({
    ...was,
    ...joined,
  })
})

test('settings go by the names of the course', () => {
  const { cover } = was
  expect(attributesOf({ level: 'Médio', cover })).toEqual({ level: 'Médio', ...cover })
})
