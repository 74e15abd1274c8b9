/*
 * Checks the live comments over WebSocket against a running sample server: who may subscribe to a
 * video's channel, who hears a new comment, and what a cut connection does. `connect` opens a raw
 * line and collects its frames; `watch` signs in, waits for the welcome, subscribes and waits for
 * the answer. The tests then compare the collected frames, or the close codes, with what is
 * expected.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { startSample } from './server'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true })

afterEach(() => sample.reset())
// With connections that are still open.
afterAll(() => sample.close())

interface Frame {
  type?: string
  identifier?: string
  message?: { data: { attributes: object } }
}

function connect(token = '') {
  const address = `${sample.url.replace('http', 'ws')}/cable?access-token=${token}`
  const socket = new WebSocket(address, ['actioncable-v1-json', 'actioncable-unsupported'])
  const frames: Frame[] = []
  socket.on('message', (frame) => frames.push(JSON.parse(String(frame))))
  // Without a listener, an `error` event on the socket would be thrown as an uncaught exception.
  socket.on('error', () => {})
  const say = (frame: object) => socket.send(JSON.stringify(frame))
  // Looks through all frames so far, so one that came before the call counts as well. It gives up
  // after 5 seconds.
  const until = (type: string) =>
    vi.waitFor(() => expect(frames.map((frame) => frame.type)).toContain(type), 5000)
  return { socket, frames, say, until }
}

/** With the blanks of another writer. */
const identify = (slug: string, id: number) =>
  `{"channel": "Channel::Videos::CommentsChannel", "channel_slug": "${slug}", "video_id": ${id}}`

async function watch(login: string, identifier: string, answer = 'confirm_subscription') {
  const client = await signIn(sample, login)
  const line = connect(client.token)
  await line.until('welcome')
  line.say({ command: 'subscribe', identifier })
  await line.until(answer)
  // The server has to send the identifier back letter for letter, blanks included.
  expect(line.frames).toContainEqual({ type: answer, identifier })
  return { ...line, ...client }
}

/** A channel, and one of its videos. */
function placeIn(slug: string) {
  const [channel] = sample.world.channels.where('slug', slug)
  return sample.world.channelVideos.where('channelId', channel.id)[0]
}

test('a comment reaches all who watch the same video in the same channel', async () => {
  const { videoId } = placeIn('planejamento')
  const identifier = identify('planejamento', videoId)
  const writer = await watch('professor', identifier)
  const reader = await watch('aline.cardoso', identifier)
  const other = identify('boas-vindas', placeIn('boas-vindas').videoId)
  const elsewhere = await watch('aline.cardoso', other)

  const path = `institutions/1/channels/planejamento/videos/${videoId}/comments`
  const { body } = await writer.call('POST', path, { text: 'Que ideia boa!' }, 'comments')
  const data = JSON.stringify({ action: 'broadcast_created_comment', comment_id: Number(body.data.id) })
  // Sent first and from another channel, so nothing may reach `elsewhere` or add a second message
  // for `reader`, whose list must match in length too.
  elsewhere.say({ command: 'message', identifier: other, data })
  writer.say({ command: 'message', identifier, data })
  const heard = ({ frames }: typeof reader) => frames.filter(({ message }) => message)
  await vi.waitFor(() => expect(heard(reader)).not.toEqual([]))
  expect(heard(reader)).toMatchObject([
    {
      identifier,
      message: {
        data: { id: body.data.id, type: 'comments', attributes: { text: 'Que ideia boa!' } },
        included: [{ type: 'users', attributes: { name: 'Rafael Tavares' } }],
      },
    },
  ])
  expect(heard(elsewhere)).toEqual([])
})

test('nobody listens in on a private channel, or without a session', async () => {
  const secret = identify('roda-dos-mentores', placeIn('roda-dos-mentores').videoId)
  await watch('camila.rezende', secret)
  await watch('adriana.lopes', secret, 'reject_subscription')
  // Counts the accepted subscription alone, not the rejected one.
  expect(sample.cable.subscriptions).toBe(1)

  const stranger = connect('abc')
  await stranger.until('disconnect')
  expect(stranger.frames).toEqual([{ type: 'disconnect', reason: 'unauthorized', reconnect: false }])
})

test('one line can be cut, and stays so until it is mended', async () => {
  const identifier = identify('planejamento', placeIn('planejamento').videoId)
  const { token, socket } = await watch('professor', identifier)
  await watch('aline.cardoso', identifier)
  const isOver = (line: WebSocket) => new Promise((resolve) => line.once('close', resolve))
  // Listens before the cut, or the event could pass unheard. 1006 is the code for a connection
  // that ended without a close frame.
  const end = isOver(socket)
  sample.cable.cut('professor')
  expect(await end).toBe(1006)
  // A new connection with the same token is cut as well until `mend`, while the other user's
  // subscription goes on counting.
  expect(await isOver(connect(token).socket)).toBe(1006)
  expect(sample.cable.subscriptions).toBe(1)
  sample.cable.mend()
  await connect(token).until('welcome')
})
