import { findPlace } from '../drives/places.ts'
import { untilRenamed } from '../files/beingRenamed.ts'
import { CAME_FROM_CARD, LIKELIEST } from '../records/arrivedImages.ts'
import { fullPath, type ImageRow } from '../records/images.ts'
import type { Ingest } from '../records/ingests.ts'
import type { Tools } from '../scan/stage.ts'
import type { BackupOrder } from './copier/backups.ts'

/** A photograph that has arrived with an ingest. */
export interface ArrivedPhotograph {
  ingest: string
  position: number
  /** Its path when it was copied, relative to the folder of the shoot. */
  place: string
  /** Its last known path: from when it left the shoot, or when that left the list. */
  lies: string | null
}
type ShootTools = Pick<Tools, 'database' | 'drives' | 'projects'>

/**
 * Returns the folder of an ingest's shoot, even if that has left the list. Returns undefined while its drive is away.
 */
export async function shootOf(
  { projects, drives }: ShootTools,
  { project, options }: Ingest,
): Promise<string | undefined> {
  const path = projects.list().find(({ id }) => id === project)?.attributes.path ?? options.shoot ?? ''
  return (await findPlace(path, options.places[path], drives))?.path
}

/** Returns where the photograph is now. Photographers rename and sort while photographs are backed up. */
export async function findArrived(
  tools: ShootTools,
  ingest: Ingest,
  arrived: ArrivedPhotograph,
): Promise<Pick<BackupOrder, 'from' | 'prints' | 'place'> | undefined> {
  await untilRenamed(imageOf(tools, arrived)?.id ?? '')
  const folder = await shootOf(tools, ingest)
  if (!folder) return undefined
  const image = imageOf(tools, arrived) // it may not have been scanned yet
  const path = image?.path ?? arrived.lies ?? arrived.place
  const prints = image ? JSON.parse(image.prints) : []
  return { from: fullPath(folder, path), prints, place: fullPath(folder, arrived.place) }
}

/**
 * Returns the image of the photograph. Of several copies, it is one that is still there, if possible in the same place.
 */
const imageOf = ({ database }: ShootTools, { ingest, position }: ArrivedPhotograph) =>
  database.get<Pick<ImageRow, 'id' | 'path'> & { prints: string }>(
    `select images.id, images.path, (select json_group_array(print) from prints where image = images.id) as prints
      from ingest_shots cross join images
      where ingest_shots.ingest = ? and position = ? and ${CAME_FROM_CARD} order by ${LIKELIEST}`,
    ingest,
    position,
  )
