import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createDocuments } from '../../../sample/documents'
import type { DocumentDb, DocumentRecord } from '.'

let documents: ReturnType<typeof createDocuments>
const server = createServer((request, response) => {
  documents.handle(request, response, new URL(request.url!, 'http://localhost'))
})
let db: DocumentDb

const collection = 'notification_center/user_1_institution_1/notifications'
const day = (date: number) => new Date(2026, 0, date)
const idsOf = (records: DocumentRecord[]) => records.map(({ id }) => id)

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  document.getElementById('settings')!.textContent = JSON.stringify({
    API_URL: `http://127.0.0.1:${port}/api`,
  })
  vi.resetModules()
  db = (await import('.')).cloudDocumentDb
})

beforeEach(async () => {
  documents = createDocuments()
  for (const date of [2, 4, 1, 3]) {
    documents.set(`${collection}/day${date}`, { createdAt: day(date), read: date % 2 === 0 })
  }
  documents.set('notification_center/user_2_institution_1', { totalUnread: 5 })
  await db.signIn(documents.issueToken('1'))
})

afterAll(async () => {
  await db.signOut()
  server.closeAllConnections()
  server.close()
})

test.each([
  ['the newest first', { newestBy: 'createdAt' }, ['day4', 'day3', 'day2', 'day1']],
  ['as many as wanted', { newestBy: 'createdAt', limit: 2 }, ['day4', 'day3']],
  ['those behind another', { newestBy: 'createdAt', limit: 2, after: 'day3' }, ['day2', 'day1']],
  ['those with a value', { newestBy: 'createdAt', where: { read: false } }, ['day3', 'day1']],
])('a query gives %s', async (_, query, ids) => {
  expect(idsOf(await db.getQuery({ collection, ...query }))).toEqual(ids)
})

test('a watch follows each change until it is stopped, times being dates', async () => {
  const deliver = vi.fn()
  const stop = db.watchDocument(`${collection}/day1`, deliver, vi.fn())
  await vi.waitFor(() => expect(deliver).toHaveBeenCalledWith({ id: 'day1', createdAt: day(1), read: false }))
  await db.update({ [`${collection}/day1`]: { read: true } })
  await vi.waitFor(() => expect(deliver.mock.lastCall![0].read).toBe(true))
  stop()
  deliver.mockClear()
  documents.set(`${collection}/day1`, { read: false })
  await vi.waitFor(async () => {
    expect(idsOf(await db.getQuery({ collection, where: { read: false } }))).toContain('day1')
  })
  expect(deliver).not.toHaveBeenCalled()
})

test('an update changes all or nothing, and nothing of another user', async () => {
  const own = `${collection}/day1`
  for (const other of [`${collection}/none`, 'notification_center/user_2_institution_1']) {
    await expect(db.update({ [own]: { read: true }, [other]: { totalUnread: 0 } })).rejects.toThrow()
  }
  expect(documents.get(own)).toMatchObject({ read: false })
  expect(documents.get('notification_center/user_2_institution_1')).toEqual({ totalUnread: 5 })
})

test('after a lost connection the current values come by themselves', async () => {
  const deliver = vi.fn()
  db.watchQuery({ collection, newestBy: 'createdAt' }, deliver, vi.fn())
  await vi.waitFor(() => expect(deliver).toHaveBeenCalled())
  server.closeAllConnections()
  documents.set(`${collection}/day5`, { createdAt: day(5) })
  await vi.waitFor(() => expect(idsOf(deliver.mock.lastCall![0])[0]).toBe('day5'), 3000)
})

test('a refused user hears of the failure', async () => {
  const fail = vi.fn()
  await db.signIn('no-token')
  db.watchQuery({ collection, newestBy: 'createdAt' }, vi.fn(), fail)
  await vi.waitFor(() => expect(fail).toHaveBeenCalled())
})
