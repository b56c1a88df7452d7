import { availableParallelism } from 'node:os'
import { bytesOf, rename, rm, stat, utimes } from '../../disk.ts'
import { exists, flush, onceFree } from '../../files.ts'
import { atOnce } from '../files/hand/atOnce.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

export interface Telling {
  path: string
  /** The extension of its side file. */
  type: string
  /** Its own colour was taken away. */
  isColourless: boolean
}

const TOLD = [
  'XMP-xmp:Rating',
  'XMP-xmp:Label',
  'XMP-xmpDM:Pick',
  'XMP-xmpDM:Good',
  'XMP-exif:DateTimeOriginal',
].concat(['HasCrop', 'CropLeft', 'CropTop', 'CropRight', 'CropBottom', 'CropAngle'].map(name => `XMP-crs:${name}`))
/** Programs believe what cameras wrote there. */
const OLDER = ['IFD0:Orientation#<XMP-tiff:Orientation#', 'ExifIFD:DateTimeOriginal<XMP-exif:DateTimeOriginal']
const ARGUMENTS = ['-q', '-m', '-overwrite_original', '-charset', 'filename=UTF8']
const IN_ONE_RUN = 60
const SECONDS_EACH = 2

/**
 * Copies of photographs tell themselves what their side files tell; their pictures stay as they are, to the last byte. They
 * keep their time, by which they are known as copies. Gives those that could not be written: they are as they were.
 */
export async function tellInside(photographs: Telling[]): Promise<string[]> {
  const before = new Map<string, Awaited<ReturnType<typeof stat>>>()
  await atOnce(photographs, async ({ path }) => {
    await rm(unfinished(path), { force: true }) // a killed run may have left it, and no other one would begin
    before.set(path, await stat(path))
  })
  const runs: (() => Promise<unknown>)[] = []
  const writable = photographs.filter(({ path }) => typeof bytesOf(path) === 'string' && !/[\r\n]/.test(path))
  for (const some of Map.groupBy(writable, ({ type, isColourless }) => `${type} ${isColourless}`).values()) {
    const { type, isColourless } = some[0]!
    const taken = isColourless ? ['-XMP-xmp:Label='] : []
    const told = [...taken, '-tagsFromFile', `%d%f.${type}`, ...[...TOLD, ...OLDER].map(tag => `-${tag}`)]
    for (let at = 0; at < some.length; at += IN_ONE_RUN) {
      const files = some.slice(at, at + IN_ONE_RUN).map(({ path }) => path)
      runs.push(() => exiftool([...ARGUMENTS, ...told, ...files], SECONDS_EACH))
    }
  }
  await atOnce(
    runs,
    run => run().catch(error => console.warn('Stars cannot be written into copies:', error)),
    Math.ceil(availableParallelism() / 2),
  )
  const left: string[] = []
  await atOnce(photographs, async ({ path }) => {
    const { ino, mtimeMs, atime, mtime } = before.get(path)!
    // On Windows, whoever reads a copy can keep its name from the new one after the old one has gone.
    if (!(await exists(path))) await onceFree(() => rename(unfinished(path), path))
    const now = await stat(path)
    if (now.ino === ino && now.mtimeMs === mtimeMs) return left.push(path) // sticks give the number of the old one again
    await utimes(path, atime, mtime)
    await flush(path)
  })
  return left
}

const unfinished = (path: string) => `${path}_exiftool_tmp`
