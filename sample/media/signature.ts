import { createHash, createHmac } from 'node:crypto'
import type { IncomingMessage } from 'node:http'

/** What the app has to know of the sample storage, beside its address. */
export const storageSettings = {
  AWS_KEY: 'MORVISHSAMPLESTORAGE',
  S3_BUCKET: 'videos',
  S3_REGION: 'sa-east-1',
}
const { AWS_KEY, S3_REGION } = storageSettings
const SECRET = 'the-secret-of-the-sample-storage'
const TOLERANCE = 15 * 60 * 1000

const hmac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest()
const sha256 = (text: string) => createHash('sha256').update(text).digest('hex')

/** What the server answers to who wants to send: `datetime` is the time that stands in the text. */
export function sign(text: string, datetime: string): string {
  const scope = [datetime.slice(0, 8), S3_REGION, 's3', 'aws4_request']
  return hmac(scope.reduce<string | Buffer>(hmac, `AWS4${SECRET}`), text).toString('hex')
}

export class StorageError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    readonly details: Record<string, string> = {},
  ) {
    super(code)
  }
}

/** Version 4 of the storage's signatures. Everything that could change what is done has to be signed. */
export function checkSignature({ method, headers }: IncomingMessage, url: URL) {
  const pattern = /^AWS4-HMAC-SHA256 Credential=([^/]+)\/([^,]+), ?SignedHeaders=([^,]+), ?Signature=(\w+)$/
  const [, key, scope, names, signature] = pattern.exec(headers.authorization ?? '') ?? []
  if (!signature) throw new StorageError(403, 'AccessDenied')
  if (key !== AWS_KEY) throw new StorageError(403, 'InvalidAccessKeyId')

  const signed = names.split(';')
  const needed = Object.keys(headers).filter((name) => name === 'host' || name.startsWith('x-amz-'))
  if (!needed.every((name) => signed.includes(name))) throw new StorageError(403, 'AccessDenied')

  const time = String(headers['x-amz-date'])
  const now = new Date()
  const sent = Date.parse(time.replace(/^(....)(..)(..T..)(..)(..Z)$/, '$1-$2-$3:$4:$5'))
  if (!(Math.abs(now.getTime() - sent) <= TOLERANCE)) {
    throw new StorageError(403, 'RequestTimeTooSkewed', { RequestTime: time, ServerTime: now.toISOString() })
  }

  const request = [
    method,
    decodeURIComponent(url.pathname).split('/').map(encode).join('/'),
    [...url.searchParams]
      .map(([name, value]) => `${encode(name)}=${encode(value)}`)
      .sort()
      .join('&'),
    ...signed.map((name) => `${name}:${String(headers[name]).trim()}`),
    '',
    names,
    headers['x-amz-content-sha256'],
  ].join('\n')
  const text = ['AWS4-HMAC-SHA256', time, scope, sha256(request)].join('\n')
  if (sign(text, time) !== signature) throw new StorageError(403, 'SignatureDoesNotMatch')
}

const encode = (text: string) =>
  encodeURIComponent(text).replace(/[!'()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`)
