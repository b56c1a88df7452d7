import { stat } from '../../disk.ts'
import { JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../contract.ts'
import { atOnce } from '../folders/atOnce.ts'
import { isPhotograph, type Shot } from '../folders/photographs.ts'
import { readHead, timeIn } from '../pictures/read/captureTimes.ts'
import { fullPath } from '../records/images.ts'

const FILES_AT_ONCE = 32
/** A slow drive holds up no first photograph. */
const PATIENCE_MS = 2000
/** Files that don't tell their capture time at their beginning. */
const MOST_ODD = 50

interface Written {
  path: string
  /** When its file was written, in seconds. */
  at: number
}

/** Capture times in milliseconds, by path; null: the photograph has none. */
type Times = ReadonlyMap<string, number | null>

/**
 * The places of the shots in the order in which they were taken, before the rest of their metadata is read: whoever has begun
 * to look through them would miss what comes to lie before. `ask` reads the times of odd files, the slow way.
 */
export async function findCaptureOrder(
  folder: string,
  shots: Shot[],
  known: Times,
  ask: (files: string[]) => Promise<Times>,
): Promise<Map<string, number>> {
  const times = await captureTimes(folder, shots, known, ask)
  // To the second, as the page orders them: bursts stay in the order of their names.
  const takenAt = ({ path }: Shot) => Math.floor((times!.get(path) ?? Number.MAX_SAFE_INTEGER) / 1000)
  const ordered = times
    ? shots.toSorted((one, other) => takenAt(one) - takenAt(other))
    : inOrderOfWriting(await each(shots, async shot => ({ path: shot.path, at: await writtenAt(folder, shot) })))
  return new Map(ordered.map(({ path }, place) => [path, place]))
}

/** Nothing if the drive is slow, or many files don't tell. */
async function captureTimes(...[folder, shots, known, ask]: Parameters<typeof findCaptureOrder>) {
  const end = performance.now() + PATIENCE_MS
  const times = new Map(known)
  const odd = new Map<string, string>()
  const unread = shots.filter(({ path }) => !times.has(path))
  const isHopeless = () => odd.size > MOST_ODD || performance.now() > end
  await each(unread, async ({ path, types }) => {
    if (isHopeless()) return
    const type = types.find(isPhotograph)!
    const file = `${fullPath(folder, path)}.${type}`
    const time = await readHead(file).then(timeIn, () => undefined)
    if (time !== undefined || JPEG_EXTENSIONS.includes(type.toUpperCase())) times.set(path, time ?? null)
    else odd.set(file, path)
  })
  if (unread.length && isHopeless()) return undefined
  if (odd.size) for (const [file, time] of await ask([...odd.keys()])) times.set(odd.get(file)!, time)
  return times
}

async function each<Result>(shots: Shot[], work: (shot: Shot) => Promise<Result>): Promise<Result[]> {
  const results: Result[] = []
  const keep = async ([index, shot]: [number, Shot]) => {
    results[index] = await work(shot)
  }
  await atOnce(shots.entries(), keep, FILES_AT_ONCE)
  return results
}

/**
 * Cameras write a file at the moment of the shot. As given where the times are equal, or say nothing because the files were
 * copied without theirs.
 */
export function inOrderOfWriting(shots: Written[]): Written[] {
  const times = shots.map(({ at }) => at).sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor((times.length - 1) * part)]!
  // Some may have been edited since: the middle half tells.
  const areCopies = at(0.75) - at(0.25) < (shots.length / 2) * COPYING
  return areCopies ? shots : shots.toSorted((one, other) => one.at - other.at)
}
/** Copying takes at most so many seconds for each photograph; a shoot takes longer, even one full of bursts. */
const COPYING = 1

/** To the second, as capture times are. Programs write into JPEG files rather than into RAW ones. */
async function writtenAt(folder: string, shot: Shot): Promise<number> {
  const type = shot.types.find(type => RAW_EXTENSIONS.includes(type.toUpperCase())) ?? shot.types.find(isPhotograph)
  const facts = await stat(`${fullPath(folder, shot.path)}.${type}`).catch(() => undefined)
  return facts ? Math.floor(facts.mtimeMs / 1000) : Number.MAX_SAFE_INTEGER
}
