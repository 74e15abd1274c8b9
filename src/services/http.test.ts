/*
 * Sends real requests from one `HttpClient` to a local sample server and checks both what arrives
 * there and what the caller gets back. A test that needs a particular answer sets it up with
 * `answerNext` before it sends the request. The server is reset before each test, but the client
 * is shared, so the removals it remembers outlast a test.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { startSample } from '../../sample/server'
import { HttpClient, isOutage, type HttpResult } from './http'
import { listQuery } from './listQuery'

const sample = await startSample({ quiet: true })
const client = new HttpClient({
  baseUrl: `${sample.url}/api/institutions/1`,
  headers: { Accept: 'application/json' },
})

beforeEach(() => sample.reset())
afterAll(() => sample.close())

const answerNext = (answer: Parameters<typeof sample.next>[1]) => sample.next({ path: /./ }, answer)

test('addresses lie below the base, with or without a slash; none is the base itself', async () => {
  for (const path of ['courses', '/courses', '']) await client.get(path)
  await client.get('user', {}, { baseUrl: `${sample.url}/api` })
  expect(sample.requests.map(({ path }) => path)).toEqual([
    '/institutions/1/courses',
    '/institutions/1/courses',
    '/institutions/1',
    '/user',
  ])
})

test('queries are written as the server reads them', async () => {
  const query = listQuery({
    filter: { 'name,email': { like: '%josé & cia%' }, id: { nin: [3, 8] } },
    sort: ['-created_at', 'name'],
    page: { size: 20 },
    fields: { users: ['name', 'email'] },
    include: [],
  })
  // The path has a query already, so the rest is joined with `&`; `ids` becomes a repeated
  // `ids[]`, and `nothing` is left out for being null.
  await client.get('users?a=1', { ...query, ids: [1, 2], nothing: null })
  // `Object.fromEntries` keeps the last of repeated keys, hence the lone `2` here and the separate
  // look at both values below.
  expect(Object.fromEntries(sample.requests[0].query)).toEqual({
    a: '1',
    'filter[name,email][like]': '%josé & cia%',
    'filter[id][nin]': '3,8',
    sort: '-created_at,name',
    'page[size]': '20',
    'fields[users]': 'name,email',
    'ids[]': '2',
  })
  expect(sample.requests[0].query.getAll('ids[]')).toEqual(['1', '2'])
})

// The last column says whether it counts as an outage: the 422 doesn't, while a page sent with
// status 200 does, because the client drops that status.
test.each<[string, Parameters<typeof answerNext>[0], Partial<HttpResult>, boolean]>([
  [
    'a refusal',
    { status: 422, body: { errors: [] } },
    { status: 422, problem: 'CLIENT_ERROR', data: { errors: [] } },
    false,
  ],
  ['a failing server', { status: 503 }, { status: 503, problem: 'SERVER_ERROR' }, true],
  [
    'a page in place of the answer',
    { status: 200, body: '\n<!doctype html>' },
    { problem: 'SERVER_ERROR' },
    true,
  ],
  ['a lost connection', { drop: true }, { problem: 'NETWORK_ERROR' }, true],
  ['no answer in time', { delay: 2000 }, { problem: 'TIMEOUT_ERROR' }, true],
])('%s completes with a result', async (_, answer, expected, outage) => {
  answerNext(answer)
  // Answers that are meant to come may come late on a busy machine.
  const result = await client.get('courses', {}, answer.delay ? { timeout: 100 } : {})
  expect(result).toMatchObject({ ok: false, ...expected })
  expect(isOutage(result)).toBe(outage)
})

test('what is being read can be given up, what is being written goes on', async () => {
  answerNext({ delay: 100, status: 200, body: {} })
  answerNext({ delay: 100, status: 200, body: {} })
  // Each call registers itself before its first wait, so `cancelReads` already finds the GET; the
  // delays keep both requests open until then.
  const [reading, writing] = [client.get('courses'), client.post('courses', {})]
  client.cancelReads()
  expect(await reading).toMatchObject({ ok: false, problem: 'CANCEL_ERROR' })
  expect(await writing).toMatchObject({ ok: true })
})

// The order matters, as the client remembers a lost removal by its address and body together. The
// dropped answer records ids `1` with an empty body, so neither `1,2` nor another body matches it.
// The next 404 for the same record counts as done and clears the memory, which is why the last one
// fails again.
test('a removal that finds nothing is one only where an earlier try may have done it', async () => {
  const remove = async (answer: Parameters<typeof answerNext>[0], ids = '1', body = {}) => {
    answerNext(answer)
    return (await client.delete('courses', { ids }, { body })).ok
  }
  expect(await remove({ status: 404 })).toBe(false)
  expect(await remove({ drop: true })).toBe(false)
  expect(await remove({ status: 404 }, '1,2')).toBe(false)
  expect(await remove({ status: 404 }, '1', { data: [] })).toBe(false)
  expect(await remove({ status: 404 })).toBe(true)
  expect(await remove({ status: 404 })).toBe(false)
})
