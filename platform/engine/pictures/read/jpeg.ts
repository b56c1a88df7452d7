import type { ByteRange } from '../types.ts'
import { PictureProblem } from './problem.ts'

/** Gives fewer bytes at the end of a file. */
export type Read = (position: number, length: number) => Promise<Buffer> | Buffer

export interface JpegHead {
  /** Where the head ends, counted from the picture's start. */
  end: number
  width: number
  height: number
  /** Progressive files need memory for the whole picture. */
  progressive: boolean
  /** Colour profile (ICC), empty where there is none: sRGB is meant then. */
  profile: Buffer
  /** Large previews that newer cameras append to the file. */
  previews: ByteRange[]
}

/** Reads a few hundred bytes; undefined when it is no JPEG or ends too early. */
export async function readJpegHead(read: Read, start = 0): Promise<JpegHead | undefined> {
  if ((await read(start, 2)).toString('hex') !== 'ffd8') return undefined
  const profile: Buffer[] = []
  let previews: ByteRange[] = []
  for (let at = start + 2; ; ) {
    const head = await read(at, 18)
    if (head.length < 10 || head[0] !== 0xff) return undefined
    const marker = head[1]!
    if (marker === 0xff) {
      at++ // filling
      continue
    }
    if (marker === 0xda || marker === 0xd9) return undefined
    const length = head.readUInt16BE(2)
    if (marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc) {
      const [width, height] = [head.readUInt16BE(7), head.readUInt16BE(5)]
      if (!width || !height) return undefined
      return { end: at - start, width, height, progressive: marker === 0xc2, profile: Buffer.concat(profile), previews }
    }
    if (marker === 0xe2 && head.toString('latin1', 4, 16) === 'ICC_PROFILE\0') {
      profile[head[16]!] = await read(at + 18, length - 16)
      profile[0] ??= Buffer.alloc(0)
    }
    if (marker === 0xe2 && head.toString('latin1', 4, 8) === 'MPF\0') {
      previews = readPreviews(await read(at + 8, length - 6), at + 8)
    }
    at += 2 + length
  }
}

/** The picture list of a multi-picture file; offsets count from its own start, the first picture is the file's own. */
function readPreviews(list: Buffer, start: number): ByteRange[] {
  if (list.length < 10) return []
  const little = list.toString('latin1', 0, 2) === 'II'
  const short = (at: number) => (at + 2 > list.length ? 0 : little ? list.readUInt16LE(at) : list.readUInt16BE(at))
  const long = (at: number) => (at + 4 > list.length ? 0 : little ? list.readUInt32LE(at) : list.readUInt32BE(at))
  const directory = long(4)
  for (let entry = directory + 2; entry < directory + 2 + short(directory) * 12; entry += 12) {
    if (short(entry) !== 0xb002) continue
    const pictures = Array.from({ length: Math.min(16, long(entry + 4) / 16) }, (_, i) => long(entry + 8) + i * 16)
    return pictures.slice(1).map(at => ({ start: start + long(at + 8), length: long(at + 4) }))
  }
  return []
}

/** True when the end of the picture is missing; a thumbnail in the head does not count. */
export function isCutOff(jpeg: Buffer, { end }: JpegHead): boolean {
  const pixels = jpeg.indexOf('ffda', end, 'hex')
  if (pixels < 0) throw new PictureProblem('damaged', 'The file ends before the picture begins')
  return jpeg.lastIndexOf('ffd9', undefined, 'hex') < pixels
}

/** Puts a colour profile into a JPEG that has none. */
export function addProfile(jpeg: Buffer, profile: Buffer): Buffer {
  if (!profile.length || profile.length > 65_000) return jpeg
  const head = Buffer.from('ffe200004943435f50524f46494c45000101', 'hex')
  head.writeUInt16BE(profile.length + 16, 2)
  return Buffer.concat([jpeg.subarray(0, 2), head, profile, jpeg.subarray(2)])
}
