// Other programs save photographs anew in their places. They may write an empty file first, then the picture, and its
// metadata last, and each of these steps may be read here. Many programs also turn the picture upright.

import type { Crop, ShotInformation } from '../contract.ts'
import { shownType } from '../folders/photographs.ts'
import { isRaw } from '../pictures/read/extension.ts'
import { cropToShow, turnToShow } from '../pictures/toldTurn.ts'
import { isSamePicture, type Note, notesOf } from '../prints/notes.ts'
import { DECISIONS, isSameDecision, type Reading, readingOf, sinceOf } from '../records/decisionsInFiles.ts'
import type { ImageRow, Source } from '../records/images.ts'
import type { ShotMetadata } from './shots.ts'

/**
 * Returns what was read. The facts that were known before stay if unchanged photographs cannot be read just now. Time and
 * camera also stay if another program has saved a photograph without them.
 */
export function withKnownFacts(image: ImageRow, read: ShotMetadata): ShotMetadata {
  const shot: ShotInformation = JSON.parse(image.shot ?? '{}')
  if (read.isAway)
    return { ...read, shot, source: JSON.parse(image.source!), capturedAt: image.captured_at ?? undefined }
  if (!image.source || !read.reading.isBare) return read
  const { capture_time, model, serial, camera_serial, lens } = shot
  return { ...read, shot: { capture_time, model, serial, camera_serial, lens, ...read.shot } }
}

/** Returns what was read. If a file has just become empty, that is what was known before. */
export function withoutEmptyFiles(image: ImageRow, read: ShotMetadata): ShotMetadata {
  const before = notesOf(image)
  const isEmptied = ([type, { size, mtimeMs }]: [string, Note]) => !size && before[type]?.mtimeMs !== mtimeMs
  const told = readingOf(image)
  if (!told || !image.source || !Object.entries(read.notes).some(isEmptied)) return read
  return { ...read, reading: told, shot: JSON.parse(image.shot!), source: JSON.parse(image.source) }
}

/**
 * Returns what the photographs said before, so that each difference from `now` is a decision. Nobody has taken anything
 * away if one was saved without metadata, or if the image has other files now (`isOther`). Nor has anybody decided
 * anything if the same metadata return.
 */
export function withoutLosses(before: Reading, now: Reading, isOther: boolean): Reading {
  const own = { ...before.own }
  for (const what of DECISIONS) {
    const isLost = (isOther || isLosing(before, now)) && isSameDecision(what, {}, now.own)
    const isBack = !!before.lost && !now.isBare && isSameDecision(what, before.lost, now.own)
    if (isLost || isBack || (what === 'pick' && isSamePick(before, now))) Object.assign(own, { [what]: now.own[what] })
  }
  return { ...before, own }
}
/**
 * Whether nobody has changed the flag, even if the photographs say something else now. The RAW file of a pair may have gone,
 * and only its JPEG was rejected. Or a rejected JPEG no longer counts beside its RAW file, but their side file rejects both.
 */
const isSamePick = (before: Reading, now: Reading) =>
  now.isPair
    ? !now.own.pick && now.side?.pick === 'rejected'
    : now.rejected?.some(type => before.rejected?.includes(type) ?? before.isPair)
/** Returns what a photograph without metadata said when it still had them. */
export function lostSince(before: Reading | undefined, now: Reading): Reading['lost'] {
  if (!before || !now.isBare) return undefined
  return isLosing(before, now) ? before.own : before.lost
}
const isLosing = (before: Reading, now: Reading) => !!now.isBare && !before.isBare

/**
 * Returns the image as if it had always been stored as it is now, if another program has only turned its pixels. The
 * photograph stands as before, so its crop and its rotation are turned, too.
 */
export function asStoredNow(image: ImageRow, now: ImageRow): ImageRow {
  const told = readingOf(image)
  if (!told || !areOnlyPixelsTurned(image, now)) return image
  const { source, rotation } = now
  const { width, height } = sourceOf(image)
  const way = { width, height, orientation: image.rotation ?? 1, rotation }
  const chosen: Crop | null = JSON.parse(image.crop ?? 'null')
  const crop = chosen ? JSON.stringify(cropToShow(chosen, way)) : image.crop
  const turned = image.turned && turnToShow(image.turned, way)!
  const since = sinceOf(image)
  if (chosen) since.crop = Date.now()
  since.turned = Date.now() // the side file may still tell how the picture was stored before
  const own = { ...told.own, turned: sourceOf(now).orientation }
  const texts = { told: JSON.stringify({ ...told, own }), since: JSON.stringify(since) }
  return { ...image, source, rotation, crop, turned, ...texts }
}

function areOnlyPixelsTurned(before: ImageRow, now: ImageRow): boolean {
  if (!isSameFileShown(before, now) || isRaw(`.${typeShown(now)}`)) return false
  const [one, other] = [before, now].map(image => notesOf(image)[typeShown(image)!])
  if (one && other && isSamePicture(one, other)) return false
  const [was, is] = [sourceOf(before), sourceOf(now)]
  const [former, size] = [uprightSizeOf(was), uprightSizeOf(is)]
  const isWhole = former.every((length, at) => length >= size[at]! && length < size[at]! + BLOCK)
  return was.orientation !== is.orientation && isWhole
}
const uprightSizeOf = ({ width = 0, height = 0, orientation = 1 }: Partial<Source>) =>
  orientation < 5 ? [width, height] : [height, width]
/** JPEGs consist of blocks. Programs that turn them without loss may leave out the last ones if these are not complete. */
const BLOCK = 16

/**
 * Whether another program has cropped or turned the picture itself. Our own crop would then be applied twice. The crop of a
 * pair stays, because it is also for the other file: photographers export JPEGs again in another size.
 */
export function isCroppedOrTurned(before: ImageRow, now: ImageRow): boolean {
  const [one, other] = [sourceOf(before), sourceOf(now)]
  return isSameFileShown(before, now) && (one.width !== other.width || one.height !== other.height)
}
/** Whether the image has only one file, of the type from which it was shown before, and both sizes are known. */
function isSameFileShown(before: ImageRow, now: ImageRow): boolean {
  if (Object.keys(notesOf(now)).length > 1) return false
  if (!sourceOf(before).width || !sourceOf(now).width) return false
  return typeShown(before)?.toUpperCase() === typeShown(now)?.toUpperCase()
}
const sourceOf = ({ source }: Pick<ImageRow, 'source'>): Partial<Source> => JSON.parse(source ?? '{}')

/** Returns the extension of the file from which an image was shown when its files were last read. */
export const typeShown = ({ source, stamp }: Pick<ImageRow, 'source' | 'stamp'>): string | undefined =>
  source ? ((JSON.parse(source) as Source).type ?? shownType(Object.keys(notesOf({ stamp })))) : undefined
