import { readFileSync } from 'node:fs'
import { afterAll, afterEach, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true, numeric: true })
afterEach(() => sample.reset())
afterAll(() => sample.close())

const titles = (data: { attributes: Record<string, unknown> }[]) =>
  data.map(({ attributes }) => attributes.title)

test('portfolios hold what can be watched, in ranges', async () => {
  const { list } = await signIn(sample, 'professor')
  const query = 'filter[available][eq]=true&include=publisher&sort=-created_at'
  const { body } = await list(`institutions/1/videos?${query}`)
  expect(titles(body.data)).toHaveLength(8)
  expect(titles((await list('institutions/1/favorites')).body.data)).toContain('Horta da turma')

  const url = String(body.data[0].attributes.url)
  const part = await fetch(url, { headers: { Range: 'bytes=4-7' } })
  expect([part.status, await part.text(), part.headers.get('content-range')]).toEqual([
    206,
    'ftyp',
    'bytes 4-7/31395',
  ])
  for (const picture of [`${url}.gif`, String(body.data[0].attributes.thumb_url)]) {
    expect((await fetch(picture)).headers.get('content-type')).toMatch(/svg/)
  }
})

test('a phone sends one form, and the video is registered once all of it is there', async () => {
  const { call } = await signIn(sample, 'editora')
  const clip = readFileSync('sample/media/clips/short.mp4')
  const file = new File([clip], 'aula.mp4')
  const slot = { file_size: file.size, file_name: file.name, vimeo: false }
  const { body } = await call('POST', 'institutions/1/uploads', slot, 'uploads')
  const register = () =>
    call(
      'POST',
      'institutions/1/videos',
      { upload_id: body.data.id, title: 'Aula', description: '' },
      'videos',
    )
  expect((await register()).status).toBe(422)

  const { url, fields } = body.meta.presigned_post as { url: string; fields: Record<string, string> }
  const send = (fields: Record<string, string>) => {
    const form = new FormData()
    Object.entries(fields).forEach(([name, value]) => form.set(name, value))
    form.set('file', file)
    return fetch(url, { method: 'POST', body: form })
  }
  expect((await send({ ...fields, key: 'another' })).status).toBe(403)
  expect((await send(fields)).status).toBe(204)

  sample.media.transcodingTime = 0
  const { body: first } = await register()
  expect((await register()).body.data.id).toBe(first.data.id)
  expect(first.data.attributes.duration).toBe(7)
  expect(await (await fetch(String(first.data.attributes.url))).bytes()).toHaveLength(clip.length)
})
