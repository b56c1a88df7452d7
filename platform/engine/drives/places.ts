import { join, relative } from 'node:path'
import type { Drives } from './drives.ts'

/** Where a file or folder lies on its drive, which may come back under another letter or name. */
export interface Place {
  drive: string
  /** The drive's name, as the photographer reads it. */
  name: string
  /** The path on the drive. */
  below: string
}

export async function placeOf(path: string, drives: Drives): Promise<Place> {
  const { id = '', attributes } = (await drives.holding(path)) ?? {}
  return { drive: id, name: attributes?.name ?? '', below: relative(attributes?.mount_point ?? path, path) }
}

/**
 * Returns the present path of what had `path` before. Returns nothing while its drive is away: the folder that the
 * drive leaves behind can look like an empty one. `isOther`: another drive of the same name has this path now, as with
 * drives that take turns.
 */
export async function findPlace(
  path: string,
  place: Place | undefined,
  drives: Drives,
): Promise<{ path: string; isOther?: boolean } | undefined> {
  if (!place?.drive) return { path }
  const here = await drives.holding(path)
  if (here?.id === place.drive) return { path }
  const own = await drives.withId(place.drive)
  if (own) return { path: join(own.attributes.mount_point, place.below) }
  const { name, mount_point = path, drive_type } = here?.attributes ?? {}
  const isOther = name === place.name && relative(mount_point, path) === place.below && drive_type !== 'DigitalCard'
  return isOther ? { path, isOther } : undefined
}

/** Drives that have another letter or name now, each with its former path and its present one. */
export type Moved = readonly (readonly [former: string, now: string])[]

/** Returns the present path of a file whose path was noted before its drive got another letter or name. */
export function nowAt(path: string, moved: Moved): string {
  const [former, now] = moved.find(([former]) => join(path).startsWith(former)) ?? []
  return former === undefined ? path : join(now!, join(path).slice(former.length))
}
