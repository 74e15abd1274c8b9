import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { byId } from '@/helpers/ids'
import { openSocket, type SocketClient } from '@/platform/socketClient'
import { rootStore } from '@/store'
import { joinTalk } from '@/store/videoTalk'
import { signIn as signInElsewhere } from '../../../sample/testClient'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore

/** "Rodas de conversa com os pequenos", with 40 comments, and another one of its channel. */
const circle = { channelId: 12, slug: 'sala-de-aula-viva', mediumId: 4 }
const other = () => {
  const [{ videoId }] = sample.world.channelVideos
    .where('channelId', placeOf(circle).channelId)
    .filter(({ id }) => !sample.world.channelComments.where('placeId', id).length)
  return { ...circle, mediumId: videoId }
}
const placeOf = ({ mediumId }: typeof circle) => sample.world.channelVideos.where('videoId', mediumId)[0]
const addComments = (count: number) => {
  const [{ id: authorId }] = sample.world.users.where('email', 'camila.rezende@escola.example')
  const start = Date.now() - count
  for (let number = 1; number <= count; number++) {
    const createdAt = new Date(start + number)
    sample.world.channelComments.add({
      placeId: placeOf(circle).id,
      authorId,
      text: `Fala ${number}`,
      createdAt,
    })
  }
}
const stored = () => sample.world.channelComments.where('placeId', placeOf(circle).id).map(({ text }) => text)

const shown = () => byId(getters['videoComments/get'].items).map(({ text }) => text)
const draft = () => getters['videoComments/getDraft'](circle)
const readOn = () => dispatch('videoComments/fetch', circle)
const readings = () =>
  sample.requests.filter(({ method, path }) => method === 'GET' && /comments$/.test(path))

async function open(video = circle) {
  await dispatch('videoComments/open', { video, connect: openSocket })
  await dispatch('videoComments/fetch', video)
}
function write(text: string) {
  commit('videoComments/write', { video: circle, text })
  return dispatch('videoComments/sendDraft', circle)
}

/** The next request of this kind is answered later. */
function hold(method: string) {
  let answer = () => {}
  sample.next({ method, path: /comments$/ }, { until: new Promise<void>((done) => (answer = done)) })
  return () => answer()
}

const lines: SocketClient[] = []

/** The same video on another device. */
async function watchElsewhere(login: string) {
  const { call, token } = await signInElsewhere(sample, login)
  // It has a window of its own.
  vi.spyOn(window, 'addEventListener').mockImplementationOnce(() => {})
  const line = openSocket(() => `${sample.url}/cable?access-token=${token}`)
  lines.push(line)
  const heard: string[] = []
  const received = (message: unknown) =>
    void heard.push((message as { data: { attributes: { text: string } } }).data.attributes.text)
  const talk = joinTalk(line, circle, { received, missed() {} })
  await talk.ready
  const path = `institutions/1/channels/${circle.slug}/videos/${circle.mediumId}/comments`
  const say = async (text: string) =>
    talk.announce(Number((await call('POST', path, { text }, 'comments')).body.data.id))
  return { heard, say }
}

beforeEach(() => signIn('professor'))
afterEach(() => {
  sample.cable.mend()
  for (const line of lines.splice(0)) line.close()
})

test('people read each other at once, and each comment once', async () => {
  addComments(4960)
  await open()
  const aline = await watchElsewhere('aline.cardoso')
  const ownPhone = await watchElsewhere('professor')
  await aline.say('São 2 &lt; 3')
  await vi.waitFor(() => expect(shown()).toContain('São 2 < 3'))
  await ownPhone.say('Do meu celular')
  await vi.waitFor(() => expect(shown()).toContain('Do meu celular'))
  await write('Da minha mesa')
  await vi.waitFor(() => expect(aline.heard).toContain('Da minha mesa'))
  expect(shown()).toHaveLength(15 + 3)
  expect(shown().slice(-4)).toEqual(['Fala 4960', 'São 2 < 3', 'Do meu celular', 'Da minha mesa'])
  expect(getters['videoComments/getTotal']).toBe(5003)
  expect(readings()).toHaveLength(1)
})

test.each([3, 20])('a line that comes back has missed nothing of %i comments', async (count) => {
  await open()
  await readOn()
  const aline = await watchElsewhere('aline.cardoso')
  sample.cable.cut('professor')
  await vi.waitFor(() => expect(sample.cable.subscriptions).toBe(1))
  addComments(count)
  await write('Alguém me lê?')
  sample.cable.mend()
  window.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(aline.heard).toEqual(['Alguém me lê?']))
  await vi.waitFor(() => expect(shown()).toContain(`Fala ${count}`))
  while (getters['videoComments/get'].hasMore) await readOn()
  expect(shown()).toEqual(stored())
})

test('a comment whose answer was lost is sent once, and the others hear of it', async () => {
  await open()
  const aline = await watchElsewhere('aline.cardoso')
  sample.next({ method: 'POST', path: /comments$/ }, { lose: true })
  await expect(write('Boa ideia!')).rejects.toMatchObject({ ok: false })
  expect(draft()).toMatchObject({ text: 'Boa ideia!', isSending: false })
  await dispatch('videoComments/sendDraft', circle)
  await vi.waitFor(() => expect(aline.heard).toEqual(['Boa ideia!']))
  expect(stored().filter((text) => text === 'Boa ideia!')).toHaveLength(1)
  expect(shown().filter((text) => text === 'Boa ideia!')).toHaveLength(1)
  expect(draft().text).toBe('')
  // Said again, it is another one.
  await write('Boa ideia!')
  expect(stored().filter((text) => text === 'Boa ideia!')).toHaveLength(2)
})

test('whoever writes about a video that has left its channel reads so, and keeps the text', async () => {
  await open()
  sample.world.channelVideos.remove(placeOf(circle))
  await expect(write('Adorei!')).rejects.toThrow('Este vídeo não está mais neste canal.')
  expect(draft()).toMatchObject({ text: 'Adorei!', isSending: false })
})

test('what is on its way when another video is opened stays with the former', async () => {
  await open()
  const aline = await watchElsewhere('aline.cardoso')
  const answers = [hold('GET'), hold('POST')]
  const older = readOn()
  const sending = write('Ainda sobre a roda')
  await vi.waitFor(() => expect(stored()).toContain('Ainda sobre a roda'))
  await open(other())
  for (const answer of answers) answer()
  await Promise.all([older, sending])
  await aline.say('E você?')
  await vi.waitFor(() => expect(aline.heard).toEqual(['Ainda sobre a roda', 'E você?']))
  expect([shown(), getters['videoComments/getTotal']]).toEqual([[], 0])
  // Nobody listens to the former any more.
  await vi.waitFor(() => expect(sample.cable.subscriptions).toBe(2))
})

test("what is said or deleted while the newest ones are being read isn't undone", async () => {
  await open()
  const aline = await watchElsewhere('aline.cardoso')
  const { id } = (await write('Sem querer'))!
  async function meanwhile(change: () => Promise<unknown>) {
    const count = readings().length
    const answer = hold('GET')
    const reading = dispatch('videoComments/refresh', circle)
    await vi.waitFor(() => expect(readings()).toHaveLength(count + 1))
    await change()
    answer()
    await reading
  }
  await meanwhile(async () => {
    await aline.say('Cheguei!')
    await vi.waitFor(() => expect(shown()).toContain('Cheguei!'))
  })
  expect(shown()).toContain('Cheguei!')
  await meanwhile(() => dispatch('videoComments/delete', { ...circle, id }))
  expect(shown()).toEqual(stored().slice(-shown().length))
  expect(getters['videoComments/getTotal']).toBe(41)
})
