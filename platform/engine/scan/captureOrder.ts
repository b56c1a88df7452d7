import { stat } from '../../disk.ts'
import { JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../contract.ts'
import { atOnce } from '../folders/atOnce.ts'
import { isPhotograph, type Shot } from '../folders/photographs.ts'
import { readHead, timeIn } from '../pictures/read/captureTimes.ts'
import { fullPath } from '../records/images.ts'

const FILES_AT_ONCE = 32
/** After this time, the first photographs are shown in another order rather than later. */
const PATIENCE_MS = 2000
/** The most files whose capture time is not at their beginning. With more, finding it would take too long. */
const MOST_ODD = 50

interface Written {
  path: string
  /** When the file was written, in seconds. */
  at: number
}

/** Capture times in milliseconds, keyed by path; null if the photograph has none. */
type Times = ReadonlyMap<string, number | null>

/**
 * Returns the positions of photographs in the order in which they were taken, keyed by path.
 *
 * It runs before a new shoot is listed, so it reads only the first kilobytes of each file. If photographs moved later,
 * the photographer, who may have begun to look through them, would miss some. `ask` is the slow way for files that do
 * not tell their time at their beginning. If the drive is slow, the order in which the files were written has to do.
 */
export async function findCaptureOrder(
  folder: string,
  shots: Shot[],
  known: Times,
  ask: (files: string[]) => Promise<Times>,
): Promise<Map<string, number>> {
  const times = await captureTimes(folder, shots, known, ask)
  // The page also compares whole seconds, so photographs of a burst stay in the order of their names.
  const takenAt = ({ path }: Shot) => Math.floor((times!.get(path) ?? Number.MAX_SAFE_INTEGER) / 1000)
  const ordered = times
    ? shots.toSorted((one, other) => takenAt(one) - takenAt(other))
    : inOrderOfWriting(await findWritten(folder, shots))
  return new Map(ordered.map(({ path }, place) => [path, place]))
}

/** Returns the capture times, or undefined if the drive is slow or many files do not tell theirs quickly. */
async function captureTimes(...[folder, shots, known, ask]: Parameters<typeof findCaptureOrder>) {
  const end = performance.now() + PATIENCE_MS
  const times = new Map(known)
  const odd = new Map<string, string>()
  const unread = shots.filter(({ path }) => !times.has(path))
  const isHopeless = () => odd.size > MOST_ODD || performance.now() > end
  const read = async ({ path, types }: Shot) => {
    if (isHopeless()) return
    const type = types.find(isPhotograph)!
    const file = `${fullPath(folder, path)}.${type}`
    const time = await readHead(file).then(timeIn, () => undefined)
    if (time !== undefined || JPEG_EXTENSIONS.includes(type.toUpperCase())) times.set(path, time ?? null)
    else odd.set(file, path)
  }
  await atOnce(unread, read, FILES_AT_ONCE)
  if (unread.length && isHopeless()) return undefined
  if (odd.size) for (const [file, time] of await ask([...odd.keys()])) times.set(odd.get(file)!, time)
  return times
}

/**
 * Returns when photographs were written, in the given order. Uses their RAW files if they have any: programs rarely
 * write into those.
 */
async function findWritten(folder: string, shots: Shot[]): Promise<Written[]> {
  const written = shots.map(shot => ({ ...shot, at: Number.MAX_SAFE_INTEGER }))
  const look = async (shot: (typeof written)[number]) => {
    const type = shot.types.find(type => RAW_EXTENSIONS.includes(type.toUpperCase())) ?? shot.types.find(isPhotograph)
    const facts = await stat(`${fullPath(folder, shot.path)}.${type}`).catch(() => undefined)
    if (facts) shot.at = Math.floor(facts.mtimeMs / 1000)
  }
  await atOnce(written, look, FILES_AT_ONCE)
  return written
}

/**
 * Returns photographs in the order in which the camera wrote their files. Keeps the given order for equal times, and if
 * the files were copied without their times.
 */
export function inOrderOfWriting(shots: Written[]): Written[] {
  const times = shots.map(({ at }) => at).sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor((times.length - 1) * part)]!
  // Only the middle half counts, because some files may have been edited later.
  const areCopies = at(0.75) - at(0.25) < (shots.length / 2) * COPYING
  return areCopies ? shots : shots.toSorted((one, other) => one.at - other.at)
}
/** The most seconds that copying takes for each photograph. Taking them takes longer, even with many bursts. */
const COPYING = 1
