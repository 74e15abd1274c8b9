import { closeSync, openSync, readSync } from 'node:fs'

/** How many seconds a video plays, as far as its file says so: MP4 and MOV in their header, WebM near its beginning. */
export function readDuration(file: string): number | null {
  const source = openSync(file, 'r')
  const read = (start: number, length: number) => {
    const bytes = Buffer.alloc(length)
    return bytes.subarray(0, readSync(source, bytes, 0, length, start))
  }
  try {
    const duration = readHeader(read) ?? readSegmentInfo(read(0, 4096))
    return duration && Math.max(1, Math.floor(duration))
  } finally {
    closeSync(source)
  }
}

type Reader = (start: number, length: number) => Buffer

/** The header stands in a box, beside others of any length. */
function readHeader(read: Reader): number | null {
  for (let place = 0; ;) {
    const box = read(place, 16)
    if (box.length < 16) return null
    const name = box.toString('latin1', 4, 8)
    const short = box.readUInt32BE(0)
    if (name === 'mvhd') {
      const head = read(place + 8, 32)
      const isLong = head[0] === 1
      const scale = head.readUInt32BE(isLong ? 20 : 12)
      const length = isLong ? Number(head.readBigUInt64BE(24)) : head.readUInt32BE(16)
      return scale ? length / scale : null
    }
    const size = short === 1 ? Number(box.readBigUInt64BE(8)) : short
    // A box without a length is the last one.
    if (name !== 'moov' && size < 8) return null
    place += name === 'moov' ? 8 : size
  }
}

/** In units that stand before it, by default of a millisecond. */
function readSegmentInfo(bytes: Buffer): number | null {
  if (bytes.toString('hex', 0, 4) !== '1a45dfa3') return null
  const units = bytes.indexOf(Buffer.from('2ad7b1', 'hex'))
  const scale = units < 0 ? 1_000_000 : bytes.readUIntBE(units + 4, bytes[units + 3] & 7)
  for (const [mark, read] of [
    ['448984', bytes.readFloatBE],
    ['448988', bytes.readDoubleBE],
  ] as const) {
    const place = bytes.indexOf(Buffer.from(mark, 'hex'))
    if (place >= 0) return (read.call(bytes, place + 3) * scale) / 1e9
  }
  return null
}
