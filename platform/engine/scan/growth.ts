import { stat } from '../../disk.ts'
import { ImageStatus } from '../contract.ts'
import { atOnce, isAnyOf } from '../folders/atOnce.ts'
import { listShots } from '../folders/photographs.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { type KnownImage, knownImagesOf, type ProjectFolder } from '../prints/folder.ts'
import { isSameMoment } from '../prints/known.ts'
import { hasChanged, isSamePhotograph, noteAt, notesOf } from '../prints/notes.ts'
import { snapshot } from '../records/database.ts'
import { readingOf } from '../records/decisionsInFiles.ts'
import { filesOf, type ImageRow } from '../records/images.ts'
import { untilNextLook } from '../waits.ts'
import { areChanged, fileStateOf } from './shots.ts'

/**
 * Whether anything has changed in a scanned folder: there are new photographs, some were renamed, or half-copied ones
 * are complete. A card is often still being copied while its folder is scanned. With `isThorough`, the photographs'
 * prints are compared if their disk does not tell what has changed. This runs in a thread of its own.
 */
export async function hasGrown({
  database,
  project,
  folder,
  isThorough,
}: ProjectFolder & { isThorough: boolean }): Promise<boolean> {
  // The engine may have ended before all photographs had scenes.
  const [isGrouped] = snapshot(database, 'select 1 from projects where id = ? and grouped = 1', project)
  if (!isGrouped) return true
  const images = Map.groupBy(
    snapshot<ImageRow>(
      database,
      'select path, types, stamp, status, told from images where project = ? and gone = 0 order by rowid',
      project,
    ),
    ({ path }) => path,
  )
  const { shots } = await listShots(folder)
  const isNew = ({ path, types }: (typeof shots)[number]) => {
    const its = images.get(path)
    const known = its?.flatMap(({ types }) => JSON.parse(types)).sort()
    return !its || JSON.stringify(known) !== JSON.stringify(types) || !its.every(isLookedAt)
  }
  if (shots.some(isNew)) return true
  return await isAnyOf(
    shots.flatMap(({ path }) => images.get(path)!),
    image => isChanged(folder, image, !isThorough),
  )
}

/** Programs may need so long to export two photographs. */
const EXPORTED_WITHIN_MS = untilNextLook(20_000)

/**
 * Whether another program is saving known photographs anew just now, with other capture times. It corrects a clock, or exports
 * a time lapse again under other numbers. Only when all are written can anybody tell which. A single photograph does not count:
 * cameras that are connected may replace one all the time. This runs in a thread of its own.
 */
export async function areBeingReplaced({ database, project, folder }: ProjectFolder): Promise<boolean> {
  const written = new Map<string, KnownImage>()
  await atOnce(knownImagesOf({ database, project }), async image => {
    for (const { type, path } of image.gone ? [] : filesOf(folder, image)) {
      const before = image.notes[type]
      const facts = before && (await stat(path).catch(() => undefined))
      if (!facts || Math.abs(Date.now() - facts.mtimeMs) > EXPORTED_WITHIN_MS || !hasChanged(before, facts)) continue
      const now = await noteAt(path, before)
      if (now && !isSamePhotograph(before, now)) written.set(path, image)
    }
  })
  const times = await readCaptureTimes([...written.keys()])
  const retimed = [...times].filter(([path, time]) => isSameMoment(written.get(path)!.moments, [time]) === false)
  return new Set(retimed.map(([path]) => written.get(path))).size > 1
}

const isLookedAt = ({ status }: ImageRow) => !!(status & ImageStatus.Assessments)

/**
 * Whether another program has changed the files of an image since they were read. Moved ones do not count. Outdated ones only
 * count without `trusting`, which is once when a shoot is opened: they may be in a cloud, and cannot be read for days.
 */
export async function isChanged(folder: string, image: ImageRow, trusting: boolean): Promise<boolean> {
  const before = notesOf(image)
  const now = await fileStateOf(filesOf(folder, image), before, trusting)
  const reading = readingOf(image)
  return Object.keys(now.notes).length > 0 && (areChanged(before, reading, now) || (!trusting && !!reading?.isOutdated))
}
