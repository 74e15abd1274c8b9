import type { IncomingMessage, ServerResponse } from 'node:http'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

const compress = promisify(gzip)

/** Below that it isn't worth the time. */
const SMALLEST = 2048

/** Ends an answer with a text, compressed where that helps and the caller reads it. Its status and type are set already. */
export async function endWithText(
  { headers }: IncomingMessage,
  response: ServerResponse,
  content: Buffer | string,
) {
  response.setHeader('Vary', 'Accept-Encoding')
  const isWorth = Buffer.byteLength(content) > SMALLEST
  if (!isWorth || !String(headers['accept-encoding']).includes('gzip')) return void response.end(content)
  response.setHeader('Content-Encoding', 'gzip')
  response.end(await compress(content))
}
