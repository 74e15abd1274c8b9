import { createHmac, randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import { Readable } from 'node:stream'
import { buffer, text } from 'node:stream/consumers'
import type { Body, Depot, Kept } from './depot'
import { checkSignature, StorageError } from './signature'

const LEAST_PART = 5 * 1024 * 1024

export interface Answer {
  status?: number
  headers?: Record<string, string>
  body?: string
}

const xml = (name: string, content: string, status = 200): Answer => ({
  status,
  headers: { 'Content-Type': 'application/xml' },
  body: `<?xml version="1.0" encoding="UTF-8"?>\n<${name}>${content}</${name}>`,
})

const element = ([name, value]: [string, unknown]) => `<${name}>${value}</${name}>`

/** The object storage of videos: they come in parts from browsers, and as forms from phones. */
export function createStorage({ keep, join }: Depot, objects: Map<string, Kept>) {
  const uploads = new Map<string, { name: string; parts: Map<number, Kept> }>()
  const secret = randomUUID()
  const signPolicy = (policy: string) => createHmac('sha256', secret).update(policy).digest('hex')

  /** The server signs whatever its users ask for. Whoever can watch a lesson knows its name, and mustn't replace it. */
  function checkNew(name: string) {
    if (objects.has(name)) throw new StorageError(403, 'AccessDenied')
  }

  async function carryOut(request: IncomingMessage, url: URL, name: string, body: Body): Promise<Answer> {
    const query = url.searchParams
    if (request.method === 'POST' && !name) return takeForm(request, body)
    checkSignature(request, url)
    if (request.method === 'HEAD') return { status: objects.has(name) ? 200 : 404 }
    if (request.method === 'POST' && query.has('uploads')) {
      checkNew(name)
      const id = randomUUID()
      uploads.set(id, { name, parts: new Map() })
      return xml('InitiateMultipartUploadResult', element(['UploadId', id]))
    }

    const id = query.get('uploadId') ?? ''
    const upload = uploads.get(id)
    if (!upload || upload.name !== name) throw new StorageError(404, 'NoSuchUpload')
    switch (request.method) {
      case 'GET':
        return xml('ListPartsResult', [...upload.parts].map(writePart).join(''))
      case 'PUT': {
        const part = await keep(body)
        const { 'content-md5': digest } = request.headers
        if (digest && digest !== part.md5) throw new StorageError(400, 'BadDigest')
        upload.parts.set(Number(query.get('partNumber')), part)
        return { headers: { ETag: tagOf(part) } }
      }
      case 'POST': {
        checkNew(name)
        const parts = readParts(await text(body), upload.parts)
        objects.set(name, await join(parts))
        uploads.delete(id)
        return xml('CompleteMultipartUploadResult', element(['Key', name.replace(/[<&]/g, '_')]))
      }
      default:
        uploads.delete(id)
        return { status: 204 }
    }
  }

  async function takeForm(request: IncomingMessage, body: Body): Promise<Answer> {
    const form = readForm(await buffer(body), request.headers['content-type'])
    const [name, policy, signature] = ['key', 'policy', 'signature'].map((field) => String(form.get(field)))
    const file = form.get('file')
    const isSigned = signature === signPolicy(policy) && policy === policyOf(name)
    if (!isSigned || !file) throw new StorageError(403, 'AccessDenied')
    objects.set(name, await keep(Readable.from([file])))
    return { status: 204 }
  }

  return {
    carryOut,
    /** What a form has to bring along. */
    signForm: (key: string) => ({ key, policy: policyOf(key), signature: signPolicy(policyOf(key)) }),
  }
}

/** The fields of a form, each as it was sent. */
function readForm(content: Buffer, type = ''): Map<string | undefined, Buffer> {
  const [, boundary] = /boundary="?([^";]+)/.exec(type) ?? []
  const fields = content.toString('latin1').split(`--${boundary}`).slice(1, -1)
  return new Map(
    fields.map((field) => {
      const begin = field.indexOf('\r\n\r\n')
      const [, name] = / name="([^"]*)"/.exec(field.slice(0, begin)) ?? []
      return [name, Buffer.from(field.slice(begin + 4, -2), 'latin1')]
    }),
  )
}

const policyOf = (name: string) => Buffer.from(JSON.stringify({ key: name })).toString('base64')
const tagOf = ({ md5 }: Kept) => `"${Buffer.from(md5, 'base64').toString('hex')}"`

function writePart([number, part]: [number, Kept]): string {
  const fields = { PartNumber: number, ETag: tagOf(part).replaceAll('"', '&quot;'), Size: part.size }
  return element(['Part', Object.entries(fields).map(element).join('')])
}

function readParts(document: string, known: Map<number, Kept>): Kept[] {
  const listed = [...document.matchAll(/<Part>(.*?)<\/Part>/gs)].map(([, part]) => {
    const [, number] = /<PartNumber>(\d+)</.exec(part) ?? []
    const [, tag] = /<ETag>(.*?)</.exec(part) ?? []
    const kept = known.get(Number(number))
    if (!kept || tag?.replaceAll('&quot;', '"') !== tagOf(kept)) throw new StorageError(400, 'InvalidPart')
    return { number: Number(number), kept }
  })
  if (!listed.length) throw new StorageError(400, 'MalformedXML')
  if (listed.some(({ number }, index) => index && number <= listed[index - 1].number)) {
    throw new StorageError(400, 'InvalidPartOrder')
  }
  if (listed.slice(0, -1).some(({ kept }) => kept.size < LEAST_PART)) {
    throw new StorageError(400, 'EntityTooSmall')
  }
  return listed.map(({ kept }) => kept)
}

/** How the storage says no. */
export function writeError({ status, code, details }: StorageError): Answer {
  return xml(
    'Error',
    Object.entries({ Code: code, ...details })
      .map(element)
      .join(''),
    status,
  )
}
