import { setTimeout as sleep } from 'node:timers/promises'
import { findPlace } from '../drives/places.ts'
import { atRest } from '../files/atRest.ts'
import { isBeingDeleted } from '../files/plans.ts'
import { CAME_FROM_CARD, LIKELIEST } from '../records/arrivedImages.ts'
import { DELETED, fullPath, type ImageRow } from '../records/images.ts'
import type { Ingest } from '../records/ingests.ts'
import type { Tools } from '../scan/stage.ts'
import type { Place } from './copier/backups.ts'

/** A photograph that has arrived with an ingest. */
export interface Arrived {
  ingest: string
  position: number
  /** Below the folder of the shoot, as it was copied. */
  place: string
  /** Where it lay when it left the shoot, or when that left the list. */
  lies: string | null
}
type Known = Pick<Tools, 'database' | 'drives' | 'projects'>

const LOOKS_EVERY_MS = 500
/** A deletion whose drive has gone waits for that. */
const MOST_LOOKS = 600

/** The folder of its shoot, also once that has left the list. Nothing while the drive is away. */
export async function shootOf({ projects, drives }: Known, { project, options }: Ingest): Promise<string | undefined> {
  const path = projects.list().find(({ id }) => id === project)?.attributes.path ?? options.shoot ?? ''
  return (await findPlace(path, options.places?.[path], drives))?.path
}

/** Where it may lie by now: photographers rename and sort while photographs are backed up. */
export async function findArrived(tools: Known, ingest: Ingest, arrived: Arrived): Promise<Place[] | undefined> {
  for (const { id } of imagesOf(tools, arrived)) await atRest(id)
  const folder = await shootOf(tools, ingest)
  if (!folder) return undefined
  const known = imagesOf(tools, arrived).map(({ path, prints }) => ({ path, prints: JSON.parse(prints) }))
  const asCopied = { path: arrived.lies ?? arrived.place, prints: [] } // nobody may have looked at it yet
  if (!known.some(({ path }) => path === asCopied.path)) known.push(asCopied)
  return known.map(({ path, prints }) => ({ from: fullPath(folder, path), prints }))
}

/** By the photographer, here: what another program took away is missing. */
export async function isDeleted(tools: Known, { project }: Ingest, arrived: Arrived): Promise<boolean> {
  for (let looks = 0; isBeingDeleted(tools.database, project); looks++) {
    if (looks === MOST_LOOKS) return false
    await sleep(LOOKS_EVERY_MS)
  }
  const images = imagesOf(tools, arrived)
  return images.length > 0 && images.every(({ gone }) => gone === DELETED)
}

/** More than one where the shoot holds copies of it, or frames of a burst that have no prints. */
const imagesOf = ({ database }: Known, { ingest, position }: Arrived) =>
  database.all<Pick<ImageRow, 'id' | 'path' | 'gone'> & { prints: string }>(
    `select images.id, images.path, gone, (select json_group_array(print) from prints where image = images.id) as prints
      from ingest_shots cross join images
      where ingest_shots.ingest = ? and position = ? and ${CAME_FROM_CARD} order by ${LIKELIEST}`,
    ingest,
    position,
  )
