import { areSamePhotographs, clockShift, notedIn } from '../../stamp.ts'
import { readCaptureTimes } from '../ingest/copier/captureTimes.ts'
import { fullPath, type ImageRow } from '../records/images.ts'
import { isPhotograph, type Shot } from './folder.ts'

type Known = Pick<ImageRow, 'gone' | 'stamp' | 'taken' | 'captured_at'>

/** Paths at which other photographs lie than the known images that are to be there. */
export async function findStrangers(
  folder: string,
  shots: Shot[],
  stamps: string[],
  images: ReadonlyMap<string, Known>,
): Promise<string[]> {
  const changed = shots.flatMap(({ path, types }, at) => {
    const { gone, stamp, taken, captured_at } = images.get(path) ?? {}
    if (!stamp || !captured_at || areSamePhotographs(stamp, stamps[at]!)) return []
    const file = `${fullPath(folder, path)}.${types.find(isPhotograph)}`
    const before = taken ? [captured_at, Date.parse(taken)] : [captured_at]
    return { path, file, wasGone: !!gone, before, written: notedIn(stamps[at]!)[0]?.mtimeMs ?? 0 }
  })
  const times = await readCaptureTimes(changed.map(({ file }) => file))
  return strangersAmong(changed.map(one => ({ ...one, now: times.get(one.file) })))
}

/** A photograph that lies under the name of a known one, with another size or time. Times are in milliseconds. */
interface Changed {
  path: string
  /** The known one had left the folder. */
  wasGone: boolean
  /** When the known one was taken, as its file told, and as was decided here. */
  before: number[]
  /** When this one was taken, if it tells. */
  now: number | undefined
  written: number
}

/**
 * Cameras count from 1 again: under the name of a photograph that was taken away, another one may have come, which must get
 * nothing of what was decided about the first. It was taken at another time. So was one whose time another program has
 * corrected: but then its file is no longer as the camera wrote it, or most were corrected alike.
 */
export function strangersAmong(changed: Changed[]): string[] {
  const second = (time: number) => Math.floor(time / 1000)
  const others = changed.flatMap(({ now, ...one }) =>
    now === undefined || one.before.some(time => second(time) === second(now))
      ? []
      : { ...one, now, correction: second(now) - second(one.before[0]!) },
  )
  const alike = Map.groupBy(others, ({ correction }) => correction)
  const areMost = (correction: number) => {
    const { length } = alike.get(correction)!
    return length > 2 && 2 * length > others.length
  }
  const isAsShot = ({ now, written }: (typeof others)[number]) => !Number.isNaN(clockShift(now, written))
  return others.flatMap(one => (!areMost(one.correction) && (one.wasGone || isAsShot(one)) ? one.path : []))
}
