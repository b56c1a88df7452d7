import { stat } from '../../disk.ts'
import { RAW_EXTENSIONS } from '../contract.ts'
import { fullPath } from '../records/images.ts'
import { isPhotograph, type Shot } from './folder.ts'

const FILES_AT_ONCE = 32

interface Written {
  path: string
  /** When its file was written, in seconds. */
  at: number
}

/**
 * The places of the shots in the order in which they were taken, before any of them has been read: cameras write a file
 * at the moment of the shot.
 */
export async function guessCaptureOrder(folder: string, shots: Shot[]): Promise<Map<string, number>> {
  const written = shots.map(({ path }) => ({ path, at: 0 }))
  const left = shots.entries()
  const look = async () => {
    for (const [index, shot] of left) written[index]!.at = await writtenAt(folder, shot)
  }
  await Promise.all(Array.from({ length: FILES_AT_ONCE }, look))
  return new Map(inOrderOfWriting(written).map(({ path }, place) => [path, place]))
}

/** As given where the times are equal, or say nothing because the files were copied without theirs. */
export function inOrderOfWriting(shots: Written[]): Written[] {
  const times = shots.map(({ at }) => at).sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor((times.length - 1) * part)]!
  // Some may have been edited since: the middle half tells.
  const areCopies = at(0.75) - at(0.25) < (shots.length / 2) * COPYING
  return areCopies ? shots : shots.toSorted((one, other) => one.at - other.at)
}
/** Copying takes at most so many seconds for each photograph; a shoot takes longer, even one full of bursts. */
const COPYING = 1

/** To the second, as capture times are: bursts stay in the order of their names. Programs write into JPEG files rather than into RAW ones. */
async function writtenAt(folder: string, shot: Shot): Promise<number> {
  const type = shot.types.find(type => RAW_EXTENSIONS.includes(type.toUpperCase())) ?? shot.types.find(isPhotograph)
  const facts = await stat(`${fullPath(folder, shot.path)}.${type}`).catch(() => undefined)
  return facts ? Math.floor(facts.mtimeMs / 1000) : Number.MAX_SAFE_INTEGER
}
