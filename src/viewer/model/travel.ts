import type { Asset } from '../../images/model/image.ts'
import { directionOf } from './decodeWindows.ts'

type NavigationSpeed = 'fast' | 'steady'

const RECENT_MS = 3000
const STEPS_TO_BE_FAST = 3

/**
 * Returns a function that measures how fast the photographer moves. Three single steps in one direction within three
 * seconds are fast. After a jump or a step back, the speed is steady again.
 */
export function createSpeedometer(): (index: number, previousIndex: number | null, now: number) => NavigationSpeed {
  let times: number[] = []
  let lastStep = 0
  return (index, previousIndex, now) => {
    const step = index - (previousIndex ?? index)
    if (Math.abs(step) !== 1 || step !== lastStep) times = []
    lastStep = step
    times = [...times.filter(time => time >= now - RECENT_MS), now]
    return times.length >= STEPS_TO_BE_FAST ? 'fast' : 'steady'
  }
}

/**
 * Returns the ids of the images that the photographer reaches next, nearest first, the one ahead before the one behind.
 */
export function imagesAhead(
  images: { at(index: number): Pick<Asset, 'id'> | undefined },
  index: number,
  previousIndex: number | null,
  speed: NavigationSpeed,
): string[] {
  const [ahead, behind] = speed === 'fast' ? [16, 1] : [4, 2]
  const direction = directionOf(index, previousIndex)
  const ids: (string | undefined)[] = []
  for (let distance = 1; distance <= ahead; distance++)
    for (const away of distance <= behind ? [distance, -distance] : [distance]) {
      const place = index + away * direction
      if (place >= 0) ids.push(images.at(place)?.id)
    }
  return ids.filter(id => id !== undefined)
}
