import { setTimeout as sleep } from 'node:timers/promises'
import { findPlace } from '../drives/places.ts'
import { atRest } from '../files/atRest.ts'
import { isBeingDeleted } from '../files/plans.ts'
import { DELETED, findImage, fullPath } from '../records/images.ts'
import type { Ingest } from '../records/ingests.ts'
import type { Tools } from '../scan/stage.ts'

/** A photograph that has arrived with an ingest. */
export interface Arrived {
  ingest: string
  position: number
  /** Below the folder of the shoot, as it was copied. */
  place: string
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

/** Where it lies by now, without extension: photographers rename and sort while photographs are backed up. */
export async function findArrived(tools: Known, ingest: Ingest, arrived: Arrived): Promise<string | undefined> {
  const { image, lies } = noted(tools, arrived)
  if (image) await atRest(image)
  const folder = await shootOf(tools, ingest)
  return folder && fullPath(folder, (image && findImage(tools.database, image)?.path) || lies || arrived.place)
}

/** By the photographer, here: what another program took away is missing. */
export async function isDeleted(tools: Known, { project }: Ingest, arrived: Arrived): Promise<boolean> {
  const { image } = noted(tools, arrived)
  if (!image) return false
  for (let looks = 0; isBeingDeleted(tools.database, project); looks++) {
    if (looks === MOST_LOOKS) return false
    await sleep(LOOKS_EVERY_MS)
  }
  return findImage(tools.database, image)?.gone === DELETED
}

const noted = ({ database }: Known, { ingest, position }: Arrived) =>
  database.get<{ image: string | null; lies: string | null }>(
    'select image, lies from ingest_shots where ingest = ? and position = ?',
    ingest,
    position,
  ) ?? { image: null, lies: null }
