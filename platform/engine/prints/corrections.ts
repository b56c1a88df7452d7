// Photographers correct the clock of a camera in another program, which may save some photographs anew, too. Then nobody
// knows the prints and the times of these, but the camera's other photographs tell the correction.
import { dirname } from 'node:path'
import { serialOf } from '../pictures/group/cameras.ts'
import { type FoundFile, isSameMoment, type KnownPhotograph, type Origin, secondsOf } from './known.ts'

/**
 * Whether a file tells another time than all photographs that had its name. Those with new names do not count: they may be
 * from the next card.
 */
export const isRetimed = ({ former, origin }: FoundFile): boolean =>
  former.length > 0 && former.every(({ moments }) => isSameMoment(moments, origin.moments) === false)

/**
 * Returns by how many milliseconds the times of files that were saved anew may have been corrected. `told` has the times that
 * files with known prints tell now. `isTaken` tells whether a file has the time of any known photograph.
 */
export function findCorrections<File extends FoundFile>(
  savedAnew: File[],
  told: Map<File, number>,
  isTaken: (file: File) => boolean,
): Map<File, number[]> {
  const corrections = new Map<File, number[]>()
  const recognised = Map.groupBy(told, ([{ owners }]) => cameraOf(owners[0]!))
  const withNewNames = savedAnew.filter(({ former }) => !former.length)
  for (const [camera, files] of Map.groupBy(savedAnew.filter(isRetimed), ({ former }) => cameraOf(former[0]!))) {
    const others = recognised.get(camera) ?? []
    const common = commonOf(others.map(([{ owners }, moment]) => differenceOf(owners[0]!, moment)))
    for (const file of files) {
      const its = common.filter(correction => isMadeBy(correction, file))
      if (its.length) corrections.set(file, its)
    }

    // If all changed photographs of a camera were saved anew, most of them have to tell the same correction. If it has no
    // number, they may be from another one of its model.
    const left = files.filter(file => !corrections.has(file) && serialOf(file.former[0]!))
    const [correction = 0] = commonOf(left.map(({ former, origin }) => differenceOf(former[0]!, origin.moments[0]!)))
    const its = left.filter(file => isMadeBy(correction, file))
    const moments = its.map(({ former }) => former[0]!.moments[0]!).sort((one, other) => one - other)
    // The next photographs with these names, perhaps of a time lapse, were taken after the last one of them.
    const isNext = Math.abs(correction) >= moments.at(-1)! - moments[0]!
    // If each has the time of another one, only their names have changed. If all former times are still there, it is a time lapse
    // that was exported again and begins earlier.
    const areOthers = () => its.every(isTaken) || (correction < 0 && areTimesLeft(its, [...files, ...withNewNames]))
    if (2 * its.length > left.length && !isNext && !areOthers())
      for (const file of its) corrections.set(file, [correction])
  }
  return corrections
}

const cameraOf = (photograph: KnownPhotograph): string => `${photograph.model} ${serialOf(photograph)}`

/** Returns by how much a time differs from that of a photograph. Programs correct times by whole seconds. */
const differenceOf = ({ moments }: KnownPhotograph, told: number): number =>
  isSameMoment(moments, [told]) === false ? Math.floor(told / 1000) * 1000 - Math.floor(moments[0]! / 1000) * 1000 : 0

/** Returns the differences that many photographs have, the commonest first. Others were made in single photographs. */
function commonOf(differences: number[]): number[] {
  return [...Map.groupBy(differences, difference => difference)]
    .filter(([difference, { length }]) => difference && 4 * length >= differences.length)
    .sort(([, one], [, other]) => other.length - one.length)
    .map(([difference]) => difference)
}

/** Whether a file had the time of its former photograph before this correction. */
const isMadeBy = (correction: number, { former, origin }: FoundFile): boolean => {
  const before = origin.moments.map(moment => moment - correction)
  return former.some(({ moments }) => !!isSameMoment(moments, before))
}

/**
 * Whether files still tell the former times of all these photographs. Only those in the same folder count: exports in another
 * one may have been made before the clock was corrected.
 */
function areTimesLeft(photographs: FoundFile[], files: FoundFile[]): boolean {
  const timesOf = ({ path }: FoundFile, origin: Origin) => secondsOf(origin).map(second => `${second} ${dirname(path)}`)
  const told = new Set(files.flatMap(file => timesOf(file, file.origin)))
  return photographs.every(file => timesOf(file, file.former[0]!).some(time => told.has(time)))
}
