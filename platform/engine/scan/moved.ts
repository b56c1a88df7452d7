import { basename } from 'node:path'
import { areSamePhotographs, isAway, notedAnew, photographsOf } from '../../stamp.ts'
import { snapshot } from '../records/database.ts'
import { DELETED, type ImageRow } from '../records/images.ts'
import type { Shot } from './folder.ts'
import { stampsOf } from './recognise.ts'
import { findStrangers } from './strangers.ts'

interface Lying {
  path: string
  /** Of its photographs: their sizes and times. */
  stamp: string
}
type Known = Pick<ImageRow, 'path' | 'stamp' | 'gone'>

/**
 * For each shot of a folder the known image that it is, if any, and its stamp where that is to be noted anew. For a thread of
 * its own.
 */
export async function imagesLyingIn({
  database,
  project,
  folder,
  shots,
}: Record<'database' | 'project' | 'folder', string> & { shots: Shot[] }): Promise<{ id?: string; stamp?: string }[]> {
  const stamps = await stampsOf({ folder, shots })
  // An image may have got the name of one that has gone: the last one of a name is the one that is there.
  const sql = 'select id, path, gone, stamp, taken, captured_at from images where project = ? order by gone desc, rowid'
  const known = [...snapshot<Known & Pick<ImageRow, 'id' | 'taken' | 'captured_at'>>(database, sql, project)]
  const images = findImagesAt(
    known,
    shots.map(({ path }, at) => ({ path, stamp: stamps[at]! })),
  )
  for (const path of await findStrangers(folder, shots, stamps, images)) images.delete(path)
  return shots.map(({ path }, at) => {
    const { id, stamp } = images.get(path) ?? {}
    const now = stamp && notedAnew(stamp, stamps[at]!)
    return { id, stamp: now && now !== stamp ? now : undefined }
  })
}

/**
 * Which of the known images lies at each place now, also when other programs have sorted, renamed or renumbered the files.
 * One that was saved anew in its place stays the same. Those that were deleted come back only as they were.
 */
function findImagesAt<Image extends Known>(known: Image[], lying: Lying[]): Map<string, Image> {
  const found = new Map<string, Image>()
  const taken = new Set<Image>()
  const give = (path: string, image: Image | undefined) => {
    if (image) taken.add(image)
    if (image) found.set(path, image)
  }
  const byPath = Map.groupBy(known, ({ path }) => path)
  const ownAt = (path: string, isIt: (image: Image) => boolean) =>
    byPath.get(path)?.findLast(image => !taken.has(image) && isIt(image))
  const stamps = Map.groupBy(known.filter(isRead), ({ stamp }) => photographsOf(stamp!))
  const isNoted = ({ stamp }: Lying) => stamps.has(stamp)

  const isRenumbered = lying.some(place => {
    const own = ownAt(place.path, ({ gone }) => !gone)
    return own && isRead(own) && isNoted(place) && !areSamePhotographs(own.stamp!, place.stamp)
  })
  if (isRenumbered)
    // Frames of a burst can have one size and time. New numbers leave them in their order.
    for (const [stamp, places] of Map.groupBy(lying, ({ stamp }) => stamp)) {
      const images = stamps.get(stamp)?.filter(({ gone }) => !gone) ?? []
      if (images.length !== places.length) continue
      const inOrder = images.sort((one, other) => (one.path < other.path ? -1 : 1))
      for (const [at, { path }] of places.entries()) give(path, inOrder[at])
    }

  const left = () => lying.filter(({ path }) => !found.has(path))
  for (const { path, stamp } of left())
    give(
      path,
      ownAt(path, image => isRead(image) && areSamePhotographs(image.stamp!, stamp)) ??
        ownAt(path, image => !image.gone && (!isRead(image) || isAway(stamp))),
    )
  const inPlace = new Set(Array.from(taken, ({ stamp }) => photographsOf(stamp ?? '')))
  const missing = known
    .filter(image => isRead(image) && !taken.has(image))
    .map(image => ({ path: image.path, stamp: photographsOf(image.stamp!), image }))
  for (const [path, { image }] of findMoved(missing, left(), inPlace)) give(path, image)
  for (const place of left())
    if (!isNoted(place))
      give(
        place.path,
        ownAt(place.path, ({ gone }) => gone !== DELETED),
      )
  return found
}

const isRead = ({ stamp }: Known) => !isAway(stamp ?? '')

/**
 * Images whose files were sorted into folders or renamed with another program, by the paths where these lie now. Never
 * a guess: frames of a burst can have the same size and time. Then only their names tell them apart.
 */
export function findMoved<Image extends Lying>(
  missing: Image[],
  appeared: Lying[],
  inPlace: Set<string>,
): Map<string, Image> {
  const moved = new Map<string, Image>()
  const pair = (keyOf: (item: Lying) => string) => {
    const found = new Set(moved.values())
    const images = Map.groupBy(
      missing.filter(image => !found.has(image)),
      keyOf,
    )
    const places = Map.groupBy(
      appeared.filter(({ path }) => !moved.has(path)),
      keyOf,
    )
    for (const [key, [image, ...others]] of images) {
      const [place, ...more] = places.get(key) ?? []
      if (image && place && !others.length && !more.length) moved.set(place.path, image)
    }
  }
  pair(({ path, stamp }) => `${stamp} ${basename(path).normalize()}`)
  pair(({ path, stamp }) => (inPlace.has(stamp) ? path : stamp))
  return moved
}
