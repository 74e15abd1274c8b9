import { readResource } from '../src/services/jsonApi'

/** A course with a module for every ten cards, each card with its author, as the server sends them. */
function writeDocument(records: number): string {
  const cards = Array.from({ length: records }, (_, index) => ({
    id: String(index + 1),
    type: 'course_cards',
    attributes: {
      title: `Atividade ${index + 1}`,
      card_type: 'guidance',
      published_at: '2026-03-05T10:00:00Z',
    },
    relationships: {
      author: { data: { id: String(1 + (index % 50)), type: 'users' } },
      course_mod: { data: { id: String(1 + Math.floor(index / 10)), type: 'course_mods' } },
    },
  }))
  const mods = Array.from({ length: Math.ceil(records / 10) }, (_, index) => ({
    id: String(index + 1),
    type: 'course_mods',
    attributes: { name: `Módulo ${index + 1}`, position: index },
    relationships: {
      course_cards: { data: cards.slice(index * 10, index * 10 + 10).map(({ id, type }) => ({ id, type })) },
    },
  }))
  const users = Array.from({ length: 50 }, (_, index) => ({
    id: String(index + 1),
    type: 'users',
    attributes: { name: `Pessoa ${index + 1}`, thumb_url: null },
  }))
  const course = {
    id: '1',
    type: 'courses',
    attributes: { name: 'Didática' },
    relationships: { course_mods: { data: mods.map(({ id, type }) => ({ id, type })) } },
  }
  return JSON.stringify({ data: course, included: [...mods, ...cards, ...users] })
}

/** The middle one of several runs, in milliseconds. */
function time(work: () => unknown): number {
  const runs = Array.from({ length: 15 }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return runs.sort((one, other) => one - other)[7]
}

console.log('Related records   JSON.parse   Reading   Times as long')
for (const records of [500, 5_000, 50_000]) {
  const text = writeDocument(records)
  const data = JSON.parse(text)
  const parsing = time(() => JSON.parse(text))
  const reading = time(() => readResource({ data }, 'courses'))
  const columns = [
    records.toLocaleString('en').padStart(15),
    `${parsing.toFixed(1)} ms`.padStart(13),
    `${reading.toFixed(1)} ms`.padStart(10),
    (reading / parsing).toFixed(1).padStart(16),
  ]
  console.log(columns.join(''))
}
