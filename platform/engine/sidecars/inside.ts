// Copies of photographs tell themselves what their side files tell. Their pictures stay as they are, to the last byte, and
// they keep their time, by which they are known as copies.
import { availableParallelism } from 'node:os'
import { basename, dirname } from 'node:path'
import { bytesOf, rename, rm, stat, utimes, writeFile } from '../../disk.ts'
import { beginPart, exists, flush, onceFree, removePart } from '../../files.ts'
import { atOnce } from '../folders/atOnce.ts'
import { exiftool, fileOf } from '../pictures/read/exiftool.ts'
import type { Decision } from '../records/told.ts'
import { SideFile } from './xmp.ts'

export interface Telling {
  path: string
  /** The extension of its side file. */
  type: string
  /** What was taken back: the side file may not name it any more. */
  without: readonly Decision[]
  /** The crop that the side file tells is not for it: the RAW file beside it was made level. */
  isUncropped: boolean
}

const CROP = ['CropLeft', 'CropTop', 'CropRight', 'CropBottom', 'CropAngle'].map(name => `XMP-crs:${name}`)
const TOLD = ['XMP-xmp:Rating', 'XMP-xmp:Label', 'XMP-xmpDM:Pick', 'XMP-xmpDM:Good', 'XMP-exif:DateTimeOriginal']
const UNNAMED: Partial<Record<Decision, string[]>> = {
  rating: ['XMP-xmp:Rating'],
  label: ['XMP-xmp:Label'],
  pick: ['XMP-xmpDM:Good'],
  crop: CROP,
}
/** Programs believe what cameras wrote there. */
const OLDER = ['IFD0:Orientation#<XMP-tiff:Orientation#', 'ExifIFD:DateTimeOriginal<XMP-exif:DateTimeOriginal']
const CHARSET = ['-charset', 'filename=UTF8']
const WRITING = ['-q', '-m', '-overwrite_original', ...CHARSET]
const IN_ONE_RUN = 60
const SECONDS_EACH = 2

/** What was decided. Gives those that could not be written: they are as they were. */
export async function tellInside(photographs: Telling[]): Promise<string[]> {
  const runs: Run[] = []
  for (const some of Map.groupBy(
    photographs,
    ({ type, without, isUncropped }) => `${type} ${without} ${isUncropped}`,
  ).values()) {
    const { type, without, isUncropped } = some[0]!
    const taken = without.flatMap(what => UNNAMED[what] ?? []).map(tag => `-${tag}=`)
    if (isUncropped && without.includes('crop')) taken.push('-XMP-crs:HasCrop=False')
    const tags = [...TOLD, ...(isUncropped ? [] : ['XMP-crs:HasCrop', ...CROP]), ...OLDER]
    const told = [...taken, '-tagsFromFile', `%d%f.${type}`, ...tags.map(tag => `-${tag}`)]
    for (const its of inRuns(some)) {
      const files = its.map(({ path }) => path)
      runs.push({ files, args: [...WRITING, ...told, ...files] })
    }
  }
  return await write(runs, photographs)
}

/**
 * Anything that side files can hold: `change` is what changes these, and says whether it has. Gives those that could not be
 * written.
 */
export async function changeInside<Photograph extends { path: string }>(
  photographs: Photograph[],
  change: (file: SideFile, photograph: Photograph) => Promise<boolean>,
): Promise<string[]> {
  const runs: Run[] = []
  const parts: string[] = []
  const done = new Set<string>()
  try {
    await atOnce(inRuns(photographs), async some => {
      const run: Run = { files: [], args: [] }
      const texts = await readInside(some.map(({ path }) => path)).catch(refused)
      const prepare = async (photograph: Photograph) => {
        const { path } = photograph
        const file = new SideFile(texts?.get(path))
        if (!(await change(file, photograph))) return void done.add(path)
        const part = beginPart(dirname(path))
        parts.push(part)
        await writeFile(part, file.toString())
        run.files.push(path)
        run.args.push(...WRITING, `-XMP<=%d${basename(part)}`, path, '-execute')
      }
      for (const photograph of some) if (texts?.has(photograph.path)) await prepare(photograph).catch(refused)
      if (run.files.length) runs.push(run)
    })
    return (await write(runs, photographs)).filter(path => !done.has(path))
  } finally {
    await Promise.all(parts.map(removePart))
  }
}

async function readInside(files: string[]): Promise<Map<string, string | undefined>> {
  const found = await exiftool(['-json', '-q', '-b', '-XMP', ...CHARSET, ...files])
  const told: { SourceFile: string; XMP?: string }[] = JSON.parse(String(found))
  return new Map(told.map(tags => [fileOf(tags), tags.XMP]))
}
function refused(error: unknown): undefined {
  console.warn('Copies cannot be written into:', error)
}

interface Run {
  files: string[]
  args: string[]
}

/** Names that are no text, or several lines, cannot be told to the program that writes. */
function inRuns<Photograph extends { path: string }>(photographs: Photograph[]): Photograph[][] {
  const some = photographs.filter(({ path }) => typeof bytesOf(path) === 'string' && !/[\r\n]/.test(path))
  return Array.from({ length: Math.ceil(some.length / IN_ONE_RUN) }, (_, run) =>
    some.slice(run * IN_ONE_RUN, (run + 1) * IN_ONE_RUN),
  )
}

async function write(runs: Run[], photographs: { path: string }[]): Promise<string[]> {
  const left = new Set(photographs.map(({ path }) => path))
  const work = async ({ files, args }: Run) => {
    const before = new Map<string, Awaited<ReturnType<typeof stat>>>()
    await atOnce(files, async path => {
      await rm(unfinished(path), { force: true }) // a killed run may have left it, and no other one would begin
      before.set(path, await stat(path))
    })
    const isWhole = await exiftool(args, SECONDS_EACH).catch(refused)
    await atOnce(files, async path => {
      const { ino, mtimeMs, atime, mtime } = before.get(path)!
      // On Windows, whoever reads a copy can keep its name from the new one after the old one has gone.
      if (!(await exists(path))) await onceFree(() => rename(unfinished(path), path))
      const now = await stat(path)
      const isWritten = now.ino !== ino || now.mtimeMs !== mtimeMs // sticks give the number of the old one again
      if (isWhole || isWritten) left.delete(path)
      if (!isWritten) return
      await utimes(path, atime, mtime)
      await flush(path)
    })
  }
  await atOnce(runs, work, Math.ceil(availableParallelism() / 2))
  return [...left]
}

const unfinished = (path: string) => `${path}_exiftool_tmp`
