/*
 * Tests channels over HTTP: who may see, fill and change them, and what happens to their videos,
 * comments, favourites and followers. `enter` signs a login in and returns a function that sends
 * requests within institution 1 and hands back the body with its status. Some tests change
 * `sample.world` directly and then look at the effect through the API. The world is reset before
 * each test, so changes made in one don't reach the next.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn, type Resource } from './testClient'

const sample = await startSample({ quiet: true })
beforeEach(() => sample.reset())
afterAll(() => sample.close())

async function enter(login: string) {
  const { send } = await signIn(sample, login)
  return async <Data = Resource>(method: string, path: string, body?: object) => {
    const { status, body: answer } = await send<Data>(method, `institutions/1/${path}`, body)
    // The status comes last so that it wins over a field of that name in the body; an answer
    // without a body leaves just the status.
    return { ...answer, status }
  }
}

const idOf = (login: string) => sample.world.users.where('email', `${login}@escola.example`)[0].id
const videoOf = (title: string) => sample.world.videos.where('title', title)[0].id
const titles = ({ data }: { data: Resource[] }) => data.map(({ attributes }) => attributes.title)
/**
 * Without ids this gives an empty list: a request that shows whether somebody may add videos and
 * adds none.
 */
const videos = (...ids: number[]) => ({ data: ids.map((id) => ({ type: 'videos', id: String(id) })) })
/**
 * A DELETE names its video in the query, as JSON, so braces and quotes have to be encoded.
 */
const removing = (id: number) =>
  `relationships/videos?data[]=${encodeURIComponent(JSON.stringify({ type: 'videos', id }))}`

const art = {
  name: 'Ateliê',
  slug: 'atelie',
  description: 'Tinta e argila',
  style_type: 'color',
  style_value: '#2B8FBA',
  admin_type: 'me',
  access_type: 'everyone',
  channel_admin_ids: [] as string[],
  channel_invitee_ids: [] as string[],
}

// The rights stand in the order of the keys of `answers` below, since the granted ones are joined
// and compared as one text; an empty text means that even reading is refused.
test.each([
  ['editora', 'sala-de-aula-viva', 'sees fills changes'],
  ['admin', 'sala-de-aula-viva', 'sees changes'],
  ['professor', 'sala-de-aula-viva', 'sees'],
  ['professor', 'aulas-do-rafael', 'sees fills changes'],
  ['editora', 'aulas-do-rafael', 'sees changes'],
  ['adriana.lopes', 'boas-vindas', 'sees fills changes'],
  ['mentora', 'roda-dos-mentores', 'sees fills changes'],
  ['camila.rezende', 'roda-dos-mentores', 'sees'],
  ['admin', 'roda-dos-mentores', ''],
])('%s and %s: %s', async (login, slug, rights) => {
  const ask = await enter(login)
  const shown = await ask('GET', `channels/${slug}`)
  // The PUT has to come last: it sends `art`, which opens the channel to everyone and empties its
  // lists of people, and would change what the other two requests meet. The channel's own slug
  // goes along so that the address stays.
  const answers = {
    sees: shown,
    fills: await ask('POST', `channels/${slug}/relationships/videos`, videos()),
    changes: await ask('PUT', `channels/${slug}`, { ...art, slug }),
  }
  const granted = Object.entries(answers).filter(([, { status }]) => status < 300)
  expect(granted.map(([right]) => right).join(' ')).toBe(rights)
  // Being a channel admin goes with filling, not with changing: `admin` may change
  // sala-de-aula-viva without being one of its admins.
  if (shown.data) expect(shown.data.attributes.is_channel_admin).toBe(rights.includes('fills'))
})

test('a private channel knows its people as long as it is private, and no address stands for two', async () => {
  const [editora, professor, adriana] = [
    await enter('editora'),
    await enter('professor'),
    await enter('adriana.lopes'),
  ]
  const people = {
    channel_admin_ids: [String(idOf('professor'))],
    channel_invitee_ids: [String(idOf('livia.sales'))],
  }
  const hidden = { ...art, ...people, admin_type: 'invitees', access_type: 'invitees' }
  expect((await professor('POST', 'channels', hidden)).status).toBe(403)
  expect((await editora('POST', 'channels', { ...hidden, slug: 'planejamento' })).errors).toMatchObject([
    { code: 'taken' },
  ])
  await editora('POST', 'channels', hidden)
  // `Ateliê!` becomes atelie, which the channel just made has taken, so the proposal gets a
  // number.
  expect((await editora('GET', 'channels/create_slug?title=Ateliê!')).data).toMatchObject([
    { attributes: { slug: 'atelie-2' } },
  ])
  const check = async (slug: string) =>
    (await editora('GET', `channels/check_slug_available?slug=${slug}`)).status
  // 226 stands for an address in use, 200 for a free one.
  expect([await check('atelie'), await check('atelie-2')]).toEqual([226, 200])

  // The newest is the first of the list.
  const first = async (ask: typeof editora) =>
    (await ask<Resource[]>('GET', 'channels?page[number]=1&page[size]=8')).data[0].attributes.slug
  // As an admin of the hidden channel, professor finds it first; for adriana.lopes the list begins
  // with the next she may see.
  expect([await first(professor), await first(adriana)]).toEqual(['atelie', 'sala-de-aula-viva'])
  const { data, included } = await professor('GET', 'channels/atelie')
  expect(data.relationships).toMatchObject({ admins: { data: [{ id: people.channel_admin_ids[0] }] } })
  expect(included!.map(({ attributes }) => attributes.name)).toEqual(['Rafael Tavares', 'Lívia Sales'])
  const admin = await enter('admin')
  expect((await admin('DELETE', `users/destroy?users=${idOf('livia.sales')}`)).status).toBe(204)
  expect((await professor('GET', 'channels/atelie')).included).toHaveLength(1)

  // `people` is sent along, but `art` makes the channel public, so both lists come back empty; the
  // old address stops working at once.
  await professor('PUT', 'channels/atelie', { ...art, ...people, slug: 'oficina' })
  expect((await adriana('GET', 'channels/atelie')).status).toBe(404)
  expect((await adriana('GET', 'channels/oficina')).data.relationships).toEqual({
    admins: { data: [] },
    invitees: { data: [] },
  })
})

/** The latest that somebody was told. */
async function newsOf(login: string): Promise<string> {
  const { send } = await signIn(sample, login)
  const { body } = await send('POST', 'firebase/token')
  const stream = await fetch(`${sample.url}/documents?token=${body.token}`)
  let text = ''
  // The loop doesn't wait for the stream to end, but stops after the first complete event. A part
  // can break off in the middle of one; the blank line after the closing brace shows that it has
  // arrived whole.
  for await (const part of stream.body!.pipeThrough(new TextDecoderStream())) {
    text += part
    if (text.endsWith('}\n\n')) break
  }
  return text
}

test('a video is added once and told to who still sees it, and its publisher alone removes it', async () => {
  const [professor, aline] = [await enter('professor'), await enter('aline.cardoso')]
  const [tables, garden] = [videoOf('Jogo da tabuada'), videoOf('Horta da turma')]
  const path = 'channels/aulas-do-rafael'
  const timeline = async () => titles(await aline<Resource[]>('GET', `${path}/timeline?page[size]=2`))
  const { channels } = sample.world
  channels.update(channels.where('slug', 'aulas-do-rafael')[0], {
    accessType: 'invitees',
    inviteeIds: [idOf('camila.rezende')],
  })
  // Both requests succeed, yet the list below shows the video once.
  for (let time = 0; time < 2; time++)
    expect((await professor('POST', `${path}/relationships/videos`, videos(tables))).status).toBe(204)
  expect(await timeline()).toEqual(['Jogo da tabuada', 'Frações com pizza'])
  // Splitting at the title gives two pieces when it occurs exactly once.
  expect((await newsOf('camila.rezende')).split('Jogo da tabuada')).toHaveLength(2)
  expect(await newsOf('adriana.lopes')).not.toContain('Jogo da tabuada')

  expect((await professor('POST', `${path}/relationships/videos`, videos(garden))).status).toBe(404)
  expect((await professor('DELETE', `${path}/${removing(garden)}`)).status).toBe(403)
  await aline('POST', `${path}/videos/${tables}/comments`, { data: { attributes: { text: 'Que bom!' } } })
  expect((await professor('DELETE', `${path}/${removing(tables)}`)).status).toBe(204)
  // Comments belong to the place in the channel and not to the video: added again, it starts with
  // none.
  await professor('POST', `${path}/relationships/videos`, videos(tables))
  expect((await aline('GET', `${path}/videos/${tables}/comments`)).data).toEqual([])
  await professor('DELETE', `videos/${tables}`)
  expect(await timeline()).toEqual(['Frações com pizza', 'Horta da turma'])
})

test('forty comments come in pages, and go by their author alone', async () => {
  const [professor, aline] = [await enter('professor'), await enter('aline.cardoso')]
  const path = 'channels/sala-de-aula-viva/videos/4/comments'
  const read = (page: number) =>
    aline<Resource[]>('GET', `${path}?page[size]=15&page[number]=${page}&sort=-created_at&include=author`)
  const pages = [await read(1), await read(2), await read(3)]
  // Forty comments in pages of 15 make 15, 15 and 10, and the last page has no next link.
  expect(pages.map(({ data, links }) => [data.length, links.next !== null])).toEqual([
    [15, true],
    [15, true],
    [10, false],
  ])
  const { data } = await professor('POST', path, { data: { attributes: { text: 'Oi' } } })
  expect((await read(1)).data[0].id).toBe(data.id)
  // Somebody else's comment is answered as not found, not as forbidden.
  expect((await aline('DELETE', `${path}/${data.id}`)).status).toBe(404)
  expect((await professor('DELETE', `${path}/${data.id}`)).status).toBe(204)
  expect((await read(1)).meta.total_count).toBe(40)
})

test('favourites are other people’s videos, as long as a channel shows them', async () => {
  const professor = await enter('professor')
  const favorites = async () => titles(await professor<Resource[]>('GET', 'favorites'))
  const mark = async (method: string, slug: string, title: string) =>
    (await professor(method, `channels/${slug}/videos/${videoOf(title)}/favorite`)).status
  const before = await favorites()
  expect(await mark('POST', 'planejamento', 'O plano B de cada dia')).toBe(204)
  expect(await mark('POST', 'aulas-do-rafael', 'Frações com pizza')).toBe(422)
  expect(await favorites()).toEqual([...before, 'O plano B de cada dia'])
  const own = await professor<Resource[]>('GET', 'channels/aulas-do-rafael/timeline')
  // Counts the videos that carry the key at all, whatever its value.
  expect(own.data.filter(({ attributes }) => 'favorite' in attributes)).toHaveLength(3)

  expect(await mark('DELETE', 'ciencias-do-quintal', 'Misturas que mudam de cor')).toBe(204)
  const { channels } = sample.world
  // The mark itself isn't removed; the video drops out because the channel no longer shows it to
  // professor.
  channels.update(channels.where('slug', 'planejamento')[0], { accessType: 'invitees' })
  expect(await favorites()).toEqual(['Horta da turma', 'Jogos de lógica'])
})

test('the news of all channels that somebody follows come in one list', async () => {
  const aline = await enter('aline.cardoso')
  const news = async () => titles(await aline<Resource[]>('GET', 'channels/followed_timeline'))
  expect(await news()).toEqual([])
  // The second subscription to inclusao-na-pratica must not list its news twice.
  for (const slug of ['leitura-e-escrita', 'inclusao-na-pratica', 'inclusao-na-pratica'])
    await aline('POST', `channels/${slug}/subscribe`)
  expect(await news()).toEqual([
    'Diário de leitura',
    'Pranchas de comunicação',
    'Reescrever juntos',
    'A rotina na parede',
  ])
  const { data } = await aline('GET', 'channels/inclusao-na-pratica')
  expect(data.attributes).toMatchObject({ following: true, subscriptions_count: 3 })
  await aline('POST', 'channels/inclusao-na-pratica/unsubscribe')
  expect(await news()).toHaveLength(2)
  // She still follows it, and no longer sees it.
  const { channels } = sample.world
  channels.update(channels.where('slug', 'leitura-e-escrita')[0], { accessType: 'invitees' })
  expect(await news()).toEqual([])
})

test('the films of somebody who is deleted leave the channels of that institution, with what was said there', async () => {
  const { channelComments, channels, channelVideos, videos } = sample.world
  const userId = idOf('patricia.lacerda')
  // One film moves to institution 6 and must keep its place; the others stay in institution 1,
  // where the user is deleted.
  const [kept, ...others] = videos.where('userId', userId)
  videos.update(kept, { institutionId: 6 })
  const placesOf = (some: typeof others) => some.flatMap(({ id }) => channelVideos.where('videoId', id))
  // Taken before the deletion, because the row and the slug it leads to can't be looked up
  // afterwards.
  const [place] = placesOf(others)
  channelComments.add({ placeId: place.id, authorId: idOf('professor'), text: 'Oi', createdAt: new Date() })
  const { slug } = channels.get(place.channelId)
  const admin = await enter('admin')
  expect((await admin('DELETE', `users/destroy?users=${userId}`)).status).toBe(204)
  expect([placesOf([kept]).length, placesOf(others), channelComments.where('placeId', place.id)]).toEqual([
    1,
    [],
    [],
  ])
  expect((await admin('GET', `channels/${slug}/timeline`)).status).toBe(200)
})
