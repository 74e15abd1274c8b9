/*
 * Adds a websocket to an HTTP server that others use too, speaking the Action Cable JSON protocol.
 * An upgrade on /cable turns into a connection in a shared set, with its token and its
 * subscriptions; frames from the client then change those subscriptions or have a stored comment
 * sent out to the connections subscribed to its place. Users and rights are looked up from the
 * token when they are needed, in the world that `current()` returns at that moment. `close` has to
 * run in the end, since it stops the ping timer.
 */
import type { Server } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import { userOf } from './access'
import { reply, writeDocument } from './reply'
import type { Context } from './resource'
import { isSeenBy } from './resources/channels'

interface Connection {
  socket: WebSocket
  token: string
  /** Where in channels it hears what is written, by the text with which it asked for that. */
  places: Map<string, number>
}

const protocol = 'actioncable-v1-json'
const send = (socket: WebSocket, frame: object) => socket.send(JSON.stringify(frame))

/** The websocket: who watches a video in a channel hears at once what others write about it there. */
export function createCable(server: Server, current: () => Context) {
  const sockets = new WebSocketServer({
    noServer: true,
    handleProtocols: (offered) => offered.has(protocol) && protocol,
  })
  const connections = new Set<Connection>()
  // Replaced by `cut` and `mend`; new upgrades ask it before the handshake.
  let isCut: (token: string) => boolean = () => false

  // Whatever else is asked for is somebody else's, on the same port.
  server.on('upgrade', (request, stream, head) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://localhost')
    if (pathname !== '/cable') return
    const token = searchParams.get('access-token') ?? ''
    if (isCut(token)) stream.destroy()
    else sockets.handleUpgrade(request, stream, head, (socket) => connect(socket, token))
  })

  // Clients give a silent connection up.
  const heart = setInterval(() => {
    for (const { socket } of connections)
      send(socket, { type: 'ping', message: Math.floor(Date.now() / 1000) })
  }, 3000)

  function connect(socket: WebSocket, token: string) {
    socket.on('error', () => socket.terminate())
    // The handshake is done by now, so the reason can go out as a frame. Returning here keeps the
    // socket out of `connections`, and so away from pings and comments.
    if (!userOf(current().world, token)) {
      send(socket, { type: 'disconnect', reason: 'unauthorized', reconnect: false })
      return socket.close()
    }
    const connection: Connection = { socket, token, places: new Map() }
    connections.add(connection)
    socket.on('close', () => connections.delete(connection))
    socket.on('message', (frame) => {
      try {
        obey(connection, JSON.parse(String(frame)))
      } catch {
        socket.close(1007)
      }
    })
    send(socket, { type: 'welcome' })
  }

  // `identifier` and `data` are JSON texts inside the JSON frame. The identifier stays a key in
  // its raw form, because the client gets it back as sent; if parsing fails, the catch above
  // closes the socket with 1007.
  function obey(connection: Connection, { command, identifier, data }: Record<string, string>) {
    const { places, socket } = connection
    if (command === 'unsubscribe') places.delete(identifier)
    if (command === 'subscribe') {
      const place = findPlace(connection, JSON.parse(identifier))
      if (place) places.set(identifier, place.id)
      send(socket, { type: place ? 'confirm_subscription' : 'reject_subscription', identifier })
    }
    if (command === 'message') {
      const { action, comment_id: id } = JSON.parse(data)
      if (action === 'broadcast_created_comment') announce(Number(id), places.get(identifier))
    }
  }

  function sees({ token }: Connection, channelId: number): boolean {
    const { world } = current()
    const user = userOf(world, token)
    return user !== undefined && isSeenBy(world, world.channels.get(channelId), user.id)
  }

  function findPlace(
    connection: Connection,
    { channel, channel_slug: slug, video_id: videoId }: Record<string, string>,
  ) {
    const { world } = current()
    if (channel !== 'Channel::Videos::CommentsChannel') return undefined
    return world.channelVideos
      .where('videoId', Number(videoId))
      .find(({ channelId }) => world.channels.get(channelId).slug === slug && sees(connection, channelId))
  }

  function announce(id: number, placeId?: number) {
    const { world, media } = current()
    const comment = world.channelComments.find(id)
    const place = world.channelVideos.find(placeId)
    // A missing comment also ends here, as does one from another place than the one the sender
    // subscribed to.
    if (!place || comment?.placeId !== place.id) return
    const institution = world.institutions.get(world.channels.get(place.channelId).institutionId)
    const answer = reply('channelComments', comment, { include: ['author'] })
    const message = writeDocument(answer, { world, media, institution }, new URL('http://localhost'))
    // Rights are checked again, as they may have changed since the subscription. Two identifiers
    // for one place get the message twice, once under each.
    for (const connection of connections)
      for (const [identifier, wanted] of connection.places)
        if (wanted === place.id && sees(connection, place.channelId))
          send(connection.socket, { identifier, message })
  }

  return {
    /** How many wait for comments by now. */
    get subscriptions() {
      return [...connections].reduce((sum, { places }) => sum + places.size, 0)
    },
    /** Ends the connections of one account, or all; until `mend` there are no new ones. */
    cut(login?: string) {
      const { world } = current()
      // Without a login this holds for any token; otherwise the token's user is looked up and
      // compared by email.
      isCut = (token) => !login || userOf(world, token)?.email === `${login}@escola.example`
      for (const { socket, token } of connections) if (isCut(token)) socket.terminate()
    },
    mend() {
      isCut = () => false
    },
    close() {
      clearInterval(heart)
      for (const { socket } of connections) socket.terminate()
    },
  }
}

export type Cable = Omit<ReturnType<typeof createCable>, 'close'>
