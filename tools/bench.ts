import { chromium } from '@playwright/test'
import { startSample } from '../sample/server'
import type { ApiDocument } from '../src/services/http'
import { normalizeDocument, readResource } from '../src/services/jsonApi'
import { readVideos } from '../src/store/modules/evidence/documents'
import { readEntries } from '../src/store/modules/rubrics/documents'
import { findChromium } from './install.js'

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

/** Observation forms of 20 criteria, each with a text for every level, as their list brings them. */
function writeForms(forms: number): string {
  const link = (type: string, first: number, count: number) => ({
    data: Array.from({ length: count }, (_, index) => ({ id: String(first + index), type })),
  })
  const levels = Array.from({ length: forms * 100 }, (_, index) => ({
    id: String(index + 1),
    type: 'evaluation_scales',
    attributes: { level: 1 + (index % 5), level_name: 'Proficiente', descriptors: ['Retoma os objetivos.'] },
  }))
  const criteria = Array.from({ length: forms * 20 }, (_, index) => ({
    id: String(index + 1),
    type: 'criteria',
    attributes: { name: `Critério ${index + 1}`, description: 'Uso do tempo', number: 1, examples: [] },
    relationships: { evaluation_scales: link('evaluation_scales', index * 5 + 1, 5) },
  }))
  const data = Array.from({ length: forms }, (_, index) => ({
    id: String(index + 1),
    type: 'rubrics',
    attributes: { name: `Formulário ${index + 1}`, description: null, by_criteria: true },
    relationships: { cycles: { data: [] }, criteria: link('criteria', index * 20 + 1, 20) },
  }))
  return JSON.stringify({ data, included: [...criteria, ...levels] })
}

/** Filmed lessons with 50 comments each, as a classroom observation brings them. */
function writeLessons(videos: number): string {
  const comments = Array.from({ length: videos * 50 }, (_, index) => ({
    id: String(index + 1),
    type: 'comments',
    attributes: { text: '<p>Boa pergunta.</p>', commented_at: (index * 7919) % 52_000, kind: 'positive' },
    relationships: {
      author: { data: { id: String(1 + (index % 2)), type: 'users' } },
      criteria: { data: [{ id: String(1 + (index % 80)), type: 'criteria' }] },
    },
  }))
  const named = (type: string, length: number) =>
    Array.from({ length }, (_, index) => ({ id: String(index + 1), type, attributes: { name: 'Escuta' } }))
  const data = Array.from({ length: videos }, (_, index) => ({
    id: String(index + 1),
    type: 'videos',
    attributes: { title: `Aula ${index + 1}`, created_at: '2026-03-05T10:00:00Z' },
    relationships: {
      comments: { data: comments.slice(index * 50, index * 50 + 50).map(({ id, type }) => ({ id, type })) },
    },
  }))
  return JSON.stringify({ data, included: [...comments, ...named('users', 2), ...named('criteria', 80)] })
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

/** Shows how long a document takes, beside the parser of the platform. */
function show(name: string, text: string, read: (document: ApiDocument) => unknown) {
  const document = JSON.parse(text)
  const parsing = time(() => JSON.parse(text))
  const reading = time(() => read(document))
  const columns = [
    name.padEnd(32),
    `${parsing.toFixed(1)} ms`.padStart(10),
    `${reading.toFixed(1)} ms`.padStart(10),
    (reading / parsing).toFixed(1).padStart(16),
  ]
  console.log(columns.join(''))
}

/** Scrolls through a list of 5,000 people on the kit page. Returns the times, in milliseconds, for which it stood still. */
async function scrollPeople(): Promise<number[]> {
  const sample = await startSample({ quiet: true, dist: 'dist-kit', page: 'kit/index.html' })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage()
  await page.goto(`http://horizonte.localhost:${sample.port}/#/DialogSelectMultipleResources`)
  await page.getByRole('region', { name: '5.000 de uma vez' }).getByRole('button').click()
  const list = page.getByRole('listbox')
  await list.getByRole('option').first().waitFor()
  await list.hover()
  const halts = await page.evaluateHandle(() => {
    const halts: number[] = []
    new PerformanceObserver((tasks) => {
      halts.push(...tasks.getEntries().map(({ duration }) => duration))
    }).observe({ type: 'longtask' })
    return halts
  })
  for (let turn = 0; turn < 500; turn++) await page.mouse.wheel(0, turn % 100 < 50 ? 2000 : -2000)
  const found = await halts.jsonValue()
  await browser.close()
  await sample.close()
  return found
}

console.log('Document                        JSON.parse   Reading   Times as long')
for (const records of [500, 5_000, 50_000]) {
  const name = `Course, ${records.toLocaleString('en')} records`
  show(name, writeDocument(records), (data) => readResource({ data }, 'courses'))
}
show('List of 200 observation forms', writeForms(200), (document) => readEntries(document))
for (const videos of [10, 100, 1000]) {
  const name = `${videos.toLocaleString('en')} lessons with comments`
  show(name, writeLessons(videos), (document) => readVideos(normalizeDocument(document)))
}

const halts = await scrollPeople()
console.log(
  `\nScrolling through 5,000 people: ${halts.length} halts, the longest ${Math.max(0, ...halts)} ms`,
)
