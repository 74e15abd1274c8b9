import { createHash, randomUUID } from 'node:crypto'
import { createReadStream, mkdtempSync, rmSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export interface Kept {
  file: string
  size: number
  /** As base64 text. */
  md5: string
}

export type Body = AsyncIterable<Buffer>

/** What people send lies in a temporary folder: videos are large. */
export function createDepot() {
  let folder: string | undefined

  /** Adds what arrives. When it breaks off, what is there by then stays in the file. */
  async function append(kept: Kept, body: Body) {
    const target = await open(kept.file, 'a')
    const hash = createHash('md5')
    try {
      for await (const chunk of body) {
        await target.appendFile(chunk)
        hash.update(chunk)
        kept.size += chunk.length
      }
    } finally {
      await target.close()
    }
    kept.md5 = hash.digest('base64')
    return kept
  }

  function begin(): Kept {
    folder ??= mkdtempSync(join(tmpdir(), 'videos-'))
    return { file: join(folder, randomUUID()), size: 0, md5: '' }
  }

  return {
    begin,
    append,
    keep: (body: Body) => append(begin(), body),
    join: (parts: Kept[]) =>
      append(
        begin(),
        (async function* () {
          for (const { file } of parts) yield* createReadStream(file) as Body
        })(),
      ),
    clear() {
      if (folder) rmSync(folder, { recursive: true, force: true })
      folder = undefined
    },
  }
}

export type Depot = ReturnType<typeof createDepot>
