import { open } from '../../../disk.ts'
import { atOnce } from '../../folders/atOnce.ts'
import { readable } from '../../folders/readable.ts'
import { exiftool, fileOf } from './exiftool.ts'
import { readTags } from './tags.ts'

/** Cameras write the time into the first few kilobytes of JPEG and most RAW files. */
const HEAD = 16 * 1024
const BATCH = 200

/** "DCIM/100EOS/IMG_0123.CR3": cameras count their photographs in the order in which they take them. */
const NUMBERED = /^(.*[\\/]\w{4})\d{4}\.\w+$/
const STEP = 16

/**
 * Finds when photographs were taken, well enough to divide them at pauses longer than `gap`. Files between two that
 * were taken shortly after one another are not read, so a card of thousands takes a moment.
 */
export async function findCaptureTimes(
  files: string[],
  gap: number,
  read = readCaptureTimes,
): Promise<Map<string, number>> {
  const rows = Map.groupBy(files.toSorted(), file => NUMBERED.exec(file)?.[1])
  const others = rows.get(undefined) ?? []
  rows.delete(undefined)
  const isMark = (_: string, at: number, row: string[]) => at % STEP === 0 || at === row.length - 1
  const times = await read([...others, ...Array.from(rows.values(), row => row.filter(isMark)).flat()])
  const unclear: string[] = []
  for (const row of rows.values())
    for (let at = 0; at < row.length - 1; at += STEP) {
      const next = Math.min(at + STEP, row.length - 1)
      const [from = Number.NaN, to = Number.NaN] = [times.get(row[at]!), times.get(row[next]!)]
      const between = row.slice(at + 1, next)
      if (to >= from && to - from <= gap) for (const file of between) times.set(file, from)
      else unclear.push(...between)
    }
  for (const [file, time] of await read(unclear)) times.set(file, time)
  return times
}

/**
 * Reads when photographs were taken, in milliseconds of the camera's own time. It reads nothing else of them, so
 * thousands take a moment. Files that do not tell are missing.
 */
export async function readCaptureTimes(files: string[]): Promise<Map<string, number>> {
  const times = new Map<string, number>()
  const others: string[] = []
  await atOnce(files, async file => {
    const time = await readHead(file).then(timeIn, () => undefined)
    if (time === undefined) others.push(file)
    else times.set(file, time)
  })
  const told = await askExiftool(others, ['DateTimeOriginal', 'CreateDate'])
  for (const [file, { DateTimeOriginal, CreateDate }] of told) {
    const time = asTime(String(DateTimeOriginal ?? CreateDate))
    if (time !== undefined) times.set(file, time)
  }
  return times
}

/**
 * Whether a RAW file and a JPEG of one number belong together: all cameras count from 1. False where one does not tell.
 */
export async function isOneShot(one: string, other: string): Promise<boolean> {
  const times = await readCaptureTimes([one, other])
  return times.has(one) && times.get(one) === times.get(other)
}

/**
 * Reads which camera took photographs, and when, as a text that is the same for all files of one shot. Files that do
 * not tell are missing.
 */
export async function readOrigins(files: string[]): Promise<Map<string, string>> {
  const told = await askExiftool(files, ['DateTimeOriginal', 'Model', 'SerialNumber'])
  const known = [...told].filter(([, { DateTimeOriginal, Model }]) => DateTimeOriginal && Model)
  return new Map(known.map(([file, tags]) => [file, [tags.DateTimeOriginal, tags.Model, tags.SerialNumber].join()]))
}

export async function readHead(file: string): Promise<Buffer> {
  const handle = await open(file)
  try {
    const { buffer, bytesRead } = await handle.read(Buffer.alloc(HEAD), 0, HEAD, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await handle.close()
  }
}

/** Most RAW files begin with their tags; JPEGs and some RAW files have them a little further on. */
const TAGS = /^(?:II|MM)(?:\*\0|\0\*|U\0|R[OS]|OR)|(?<=Exif\0\0|CMT2)(?:II\*\0|MM\0\*)/

/** Returns the capture time from the beginning of a file, or undefined if that does not tell it. */
export function timeIn(head: Buffer): number | undefined {
  const start = TAGS.exec(head.toString('latin1'))?.index
  if (start === undefined) return undefined
  const tags = head.subarray(start)
  const { long, entries } = readTags(tags)
  const outer = entries(long(4))
  const inner = outer.get(0x8769)
  const entry = outer.get(0x9003) ?? (inner && entries(long(inner + 8)).get(0x9003))
  const at = entry ? long(entry + 8) : 0
  return at ? asTime(tags.toString('latin1', at, at + 19)) : undefined
}

async function askExiftool(all: string[], tags: string[]): Promise<Map<string, Record<string, unknown>>> {
  const told = new Map<string, Record<string, unknown>>()
  const ask = async (batch: string[]) => {
    const files = new Map(batch.map(file => [readable(file), file]))
    const wanted = tags.map(tag => `-${tag}`)
    const options = ['-json', '-q', '-fast2', '-charset', 'filename=UTF8']
    const answer = await exiftool([...options, ...wanted, ...files.keys()]).catch(() => '[]')
    for (const own of JSON.parse(String(answer) || '[]')) told.set(files.get(fileOf(own))!, own)
  }
  const batches = Array.from({ length: Math.ceil(all.length / BATCH) }, (_, at) =>
    all.slice(at * BATCH, (at + 1) * BATCH),
  )
  await Promise.all(batches.map(ask))
  return told
}

function asTime(text: string): number | undefined {
  const parts = /^(\d{4}):(\d\d):(\d\d) (\d\d):(\d\d):(\d\d)/.exec(text)
  if (!parts) return undefined
  const [year, month, day, hour, minute, second] = parts.slice(1).map(Number)
  return Date.UTC(year!, month! - 1, day!, hour!, minute!, second!) || undefined
}
