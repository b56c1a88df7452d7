import { crc32 } from 'node:zlib'
import { open } from '../../../disk.ts'
import { areAlike, haveSameBytes } from '../../../files.ts'
import { clockShift, isSameFile } from '../../../stamp.ts'
import { atOnce } from '../../folders/atOnce.ts'
import { isPhotograph, listShots, type Shot } from '../../folders/photographs.ts'
import { findData, UNTOLD } from '../../pictures/read/data.ts'
import { readerOf } from '../../pictures/read/reader.ts'
import type { Noted } from '../../prints/folder.ts'
import { kindOf } from '../../prints/known.ts'
import { type Note, noteAt } from '../../prints/notes.ts'
import { filesAt, liesIn } from '../../records/images.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import { statOf } from './names.ts'

export interface ArrivedFile {
  file: string
  /** Has no print if nobody has read it. */
  note: Note
  /** It came with this ingest. */
  isNew?: boolean
}

/**
 * Photographs that have arrived before. Those of known shoots are found by their prints, whatever their names and times
 * are by now. For all others, size and time are compared first, so that few have to be read.
 */
export class ArrivedPhotographs {
  #byPrint = new Map<string, ArrivedFile[]>()
  #bySize = new Map<number, ArrivedFile[]>()
  #everSeen: Noted['prints']

  constructor(everSeen: Noted['prints']) {
    this.#everSeen = everSeen
  }
  static async of(folder: string, shots: Shot[], { notes, shoots, prints }: Noted): Promise<ArrivedPhotographs> {
    const arrived = new ArrivedPhotographs(prints)
    const files = shots.flatMap(({ path, types }) => filesAt(folder, path, types.filter(isPhotograph)))
    await atOnce(files, async ({ path: file }) => {
      const before = notes.get(file)
      const isOfShoot = before || shoots.some(shoot => liesIn(shoot, file))
      const note = isOfShoot ? await noteAt(file, before, true) : statOf(file)
      if (note) arrived.add({ file, note })
    })
    return arrived
  }
  static async in(folder: string, noted: Noted): Promise<ArrivedPhotographs> {
    return await ArrivedPhotographs.of(folder, (await listShots(folder)).shots, noted)
  }

  add(known: ArrivedFile): void {
    const enter = <Key>(map: Map<Key, ArrivedFile[]>, key: Key) => {
      if (!map.get(key)?.push(known)) map.set(key, [known])
    }
    if (known.note.print) enter(this.#byPrint, known.note.print)
    enter(this.#bySize, known.note.size)
  }

  /** Whether some of them can be found under any name and time. */
  get hasPrints(): boolean {
    return this.#byPrint.size > 0
  }

  /** Whether all of the photographs may be here, judged by size and time alone. */
  mayHaveAll(files: PlannedFile[]): boolean {
    const photographs = files.filter(({ type }) => isPhotograph(type))
    // Uncompressed RAW files all have the same size, so this skips most of them quickly.
    const isNear = (before: number, now: number) => Math.abs(now - before) < FAR_MS && clockShift(before, now) === 0
    const mayHave = ({ size, written }: PlannedFile) =>
      this.#bySize.get(size)?.some(({ note }) => isNear(note.mtimeMs, written))
    return photographs.length > 0 && photographs.every(mayHave)
  }

  /**
   * Returns where the photograph from the card probably is. All bytes are compared during copying. With `atAnyTime`, it may
   * have come from another card, on which the camera wrote it some seconds earlier.
   */
  async findLikely(file: string, atAnyTime = false): Promise<ArrivedFile[]> {
    const here = await noteAt(file)
    if (!here) return []
    const known = (here.print && this.#byPrint.get(here.print)) || []
    const unread = (this.#bySize.get(here.size) ?? []).filter(({ note }) => !note.print && isSameFile(note, here))
    const found: ArrivedFile[] = []
    for (const other of [...known, ...unread]) {
      const there = other.note.print === undefined ? await noteAt(other.file) : other.note
      const isTwin = atAnyTime && here.print === there?.print && here.size === there?.size
      if (there && (isTwin || (await isLikely(file, here, other.file, there)))) found.push(other)
    }
    return found
  }

  /**
   * Returns where the RAW file and the JPEG are, or nothing if one of them has to be copied, like a JPEG that has got
   * stars on the card since. A JPEG that was deleted or retouched here is left out. A RAW file is not: nobody could
   * restore it once the card is formatted.
   */
  async findAll(stem: string, files: PlannedFile[]): Promise<Map<PlannedFile, ArrivedFile>> {
    const found = new Map<PlannedFile, ArrivedFile>()
    const photographs = files.filter(({ type }) => isPhotograph(type))
    // Cameras write no side files: with one, the photograph brings stars of its own.
    const isAsTaken = photographs.length === files.length
    for (const file of photographs) {
      const path = `${stem}.${file.type}`
      const known = await this.#find(path, isAsTaken)
      if (known) found.set(file, known)
      else if (kindOf(file.type) === 'RAW' || !(await this.#wasHere(path))) return new Map()
    }
    return found
  }
  /** Whether the picture was here before, and nobody has written into the file on the card since. */
  async #wasHere(file: string): Promise<boolean> {
    const { print = '', mtimeMs } = (await noteAt(file)) ?? { mtimeMs: 0 }
    const isOlder = ({ note }: ArrivedFile) => note.mtimeMs < mtimeMs && Number.isNaN(clockShift(note.mtimeMs, mtimeMs))
    return this.#everSeen.has(print) && !this.#byPrint.get(print)?.some(isOlder)
  }
  async #find(file: string, atAnyTime: boolean): Promise<ArrivedFile | undefined> {
    for (const known of await this.findLikely(file, atAnyTime)) if (await hasArrived(file, known.file)) return known
    return undefined
  }
}

/** No disk stores times in longer steps. */
const FAR_MS = 5000

async function isLikely(file: string, here: Note, other: string, there: Note): Promise<boolean> {
  if (!here.print && !there.print) return isSameFile(here, there) && (await areAlike(file, other)) // of a burst
  return here.print === there.print && (isSameFile(here, there) || isWrittenSince(here, there))
}

/** Whether the copy has the same bytes, or only differs by what somebody has written into it since. */
export async function hasArrived(file: string, copy: string): Promise<boolean> {
  if (await areAlike(file, copy)) return true
  const [here, there] = await Promise.all([noteAt(file), noteAt(copy)])
  return !!here && !!there && isWrittenSince(here, there) && (await haveSamePicture(file, copy).catch(() => false))
}

/** Compares all data of the picture, because its print is only a piece of them, which half a copy may have, too. */
async function haveSamePicture(file: string, copy: string): Promise<boolean> {
  await using here = await open(file)
  await using there = await open(copy)
  const [parts, others] = await Promise.all([here, there].map(handle => findData(readerOf(handle))))
  const { size } = await here.stat()
  for (const [at, { start, length }] of parts!.entries()) {
    const other = others![at]
    const most = length === UNTOLD ? size - start : Math.min(length, size - start)
    if (other?.length !== length || !(await haveSameBytes([here, there], [start, other.start], most))) return false
  }
  return true
}

/**
 * Whether somebody has written into the copy, but not into the original: new stars or captions there have not arrived
 * yet.
 */
const isWrittenSince = (original: Note, copy: Note): boolean =>
  !!original.print &&
  original.print === copy.print &&
  original.rest! <= copy.rest! && // all of the picture is there
  (Number.isNaN(clockShift(original.mtimeMs, copy.mtimeMs))
    ? original.mtimeMs < copy.mtimeMs
    : original.size < copy.size) // some programs keep the time

/**
 * Returns a checksum of what lies before the picture's data, where programs write stars and keywords. While it stays
 * the same, nobody has written into the photograph. Returns undefined if the file has just been renamed or moved.
 */
export async function checksumOfHead(file: string, { size, rest = size }: Note): Promise<number | undefined> {
  await using handle = await open(file).catch(error => {
    if (error.code !== 'ENOENT') throw error
    return undefined
  })
  if (!handle) return undefined
  const { buffer, bytesRead } = await handle.read(Buffer.alloc(size - rest), 0, size - rest, 0)
  return crc32(buffer.subarray(0, bytesRead))
}
