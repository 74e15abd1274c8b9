import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createApi, type RecordedRequest } from './api'
import { createCable, type Cable } from './cable'
import { createDocuments } from './documents'
import { createFiles } from './files'
import { createHost } from './host'
import { createMedia, type Media } from './media'
import type { PlannedAnswer, RequestMatch } from './plans'
import * as resources from './resources'
import { joiningLinks } from './resources/joining'
import { notify, type Notification } from './resources/notifications'
import { openSession } from './resources/signIn'
import type { Mail } from './router'
import { createWorld, type World } from './tables'
import { viewDocument } from './viewer'

export interface SampleOptions {
  /** Any free one by default. */
  port?: number
  /** Prints no mails. */
  quiet?: boolean
  /** Settings of the app that differ from its defaults. */
  settings?: Record<string, string>
  /** The folder of the built app. */
  dist?: string
  /** Serves the app from its sources instead. */
  dev?: boolean
  /** The page that answers every path without a file: that of the app, unless said otherwise. */
  page?: string
  /** Has no host names: Node knows none below `localhost`. */
  numeric?: boolean
}

export interface Sample {
  url: string
  port: number
  /** What was asked of the API, in order of arrival. */
  requests: RecordedRequest[]
  /** Every mail that would have been sent. */
  mails: Mail[]
  links: { singleSignOn: string; partnerForm: string } & ReturnType<typeof joiningLinks>
  /** Plans the answer to the next request that matches. */
  next(match: RequestMatch, answer: PlannedAnswer): void
  /** Where videos are sent and played. */
  media: Media
  /** The websocket of the comments in channels, whose connections tests cut. */
  cable: Cable
  /** A new notification for an account, in Escola Horizonte unless it says otherwise. */
  notify(login: string, fields?: Partial<Notification>): void
  /** The tables, for tests that arrange data. */
  world: World
  /** A fresh world on the same port; what was recorded and planned is forgotten. */
  reset(): void
  close(): Promise<void>
}

export async function startSample({
  port: wantedPort = 0,
  quiet,
  numeric,
  settings,
  ...options
}: SampleOptions = {}): Promise<Sample> {
  let begin = () => {}
  /** A page that was left open asks before there is anything to answer with. */
  const isReady = new Promise<void>((resolve) => (begin = resolve))
  const server = createServer((request, response) => {
    isReady
      .then(() => handle(request, response))
      .catch((error) => {
        // Pages are closed in the middle of what they send.
        if (error.code !== 'ECONNRESET') console.error(error)
        response.destroy()
      })
  })
  // On a busy machine the end of an idle connection can meet the next request on it.
  server.keepAliveTimeout = 60_000
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(wantedPort, '127.0.0.1', resolve)
  })
  const { port } = server.address() as AddressInfo
  const url = `http://127.0.0.1:${port}`
  const addressOf = (name: string) => (numeric ? url : `http://${name}.localhost:${port}`)
  const media = createMedia(addressOf)
  const services = {
    ...(settings?.S3_URL ? {} : media.settings),
    ...(settings?.IFRAMELY_URL ? {} : { IFRAMELY_URL: addressOf('previews'), IFRAMELY_API_KEY: 'sample' }),
    DOCUMENT_VIEWER_URL: settings?.DOCUMENT_VIEWER_URL || addressOf('viewer'),
  }
  const host = await createHost(server, { ...options, settings: { ...settings, ...services } })
  const mails: Mail[] = []
  let state = createState()
  const api = createApi(() => state)
  const cable = createCable(server, () => state)
  begin()

  function createState() {
    const documents = createDocuments()
    const files = createFiles(url)
    const world = createWorld(resources, documents, files)
    const [guest] = world.users.where('email', 'mentora@escola.example')
    const singleSignOn = pageAddress('horizonte', `/sso?token=${openSession(world, guest)}`)
    const partnerForm = pageAddress('dalquin', '/login?signup=1&partner=rede-saber')
    return {
      documents,
      world,
      links: { singleSignOn, partnerForm, ...joiningLinks(world, pageAddress) },
      files,
      media,
      sendMail,
      pageAddress,
    }
  }

  function pageAddress(alias: string, path: string) {
    return `http://${alias}.localhost:${port}${path}`
  }

  function sendMail(mail: Mail) {
    mails.push(mail)
    const { to, subject, text, link } = mail
    if (!quiet) console.log([`\nMail to ${to}: ${subject}`, text, link].filter(Boolean).join('\n  '))
  }

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const url = new URL(`http://${request.headers.host}${request.url}`)
    const [, root] = url.pathname.split('/')
    if (root === 'api') await api.handle(request, response, url)
    else if (root === 'documents') state.documents.handle(request, response, url)
    else if (root === 'files') await state.files.handle(request, response, url)
    else if (root === 'gview') viewDocument(response, url)
    else if (['storage', 'tus', 'watch'].includes(root)) await media.handle(request, response, url)
    else await host.serve(request, response, url.pathname)
  }

  return {
    url,
    port,
    mails,
    requests: api.requests,
    next: api.next,
    media,
    cable,
    notify: (login, fields) => notify(state, login, fields),
    get world() {
      return state.world
    },
    get links() {
      return state.links
    },
    reset() {
      state.documents.close()
      state = createState()
      api.reset()
      cable.cut()
      cable.mend()
      media.reset()
      mails.length = 0
    },
    async close() {
      state.documents.close()
      cable.close()
      await host.close()
      server.closeAllConnections()
      media.close()
      await new Promise((resolve) => server.close(resolve))
    },
  }
}
