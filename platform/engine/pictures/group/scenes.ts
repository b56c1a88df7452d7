import { differentBits } from '../find/hash.ts'
import type { ImageToGroup, PictureFindings } from '../types.ts'
import { comparableFaces, hasSomebodyLeft, sharedFaces } from './likeness.ts'

const LONG_PAUSE = 30_000
/** After a short pause, a new scene begins only if the picture is another one or shows other people. */
const SHORT_PAUSE = 8_000
const ANOTHER_PICTURE = 24
const OTHER_PEOPLE = 0.5

/**
 * How many photographs on each side of a pause tell who is there: somebody who turns away in one photograph of a burst
 * may look into the next.
 */
const PHOTOGRAPHS_BESIDE = 3

/** Splits images, which are in order of capture, into scenes. */
export function splitScenes<Image extends Taken>(images: Image[]): Image[][] {
  const begins = findBeginnings(images)
  const scenes: Image[][] = []
  for (const [at, image] of images.entries()) {
    if (begins[at]) scenes.push([image])
    else scenes.at(-1)!.push(image)
  }
  return scenes
}

/**
 * Tells for each image, in order of capture, whether a scene begins with it. Undefined if that depends on pictures that
 * have not been analysed yet.
 */
export function findBeginnings(images: readonly Taken[]): (boolean | undefined)[] {
  const shots = images.map(({ capturedAt, findings }): InLine => ({ capturedAt, findings }))
  for (const [at, shot] of shots.entries()) Object.assign(shot, { before: shots[at - 1], after: shots[at + 1] })
  return shots.map(shot => !shot.before || startsScene(shot.before, shot))
}

/** What decides where a scene begins. */
export interface Taken extends Pick<ImageToGroup, 'capturedAt'> {
  findings?: Pick<PictureFindings, 'hash' | 'faces'>
}
interface InLine extends Taken {
  before?: InLine
  after?: InLine
}

/** Whether a scene begins with `image`. Undefined if that depends on pictures that have not been analysed yet. */
export function startsScene(previous: InLine, image: InLine): boolean | undefined {
  const pause = pauseBetween(previous, image)
  if (pause > LONG_PAUSE) return true
  if (pause <= SHORT_PAUSE) return false
  if (!previous.findings || !image.findings) return undefined
  if (differentBits(previous.findings.hash, image.findings.hash) > ANOTHER_PICTURE) return true
  const [before, now] = [burstOf(previous, 'before'), burstOf(image, 'after')]
  if (![...before, ...now].every(({ findings }) => findings)) return undefined
  const peopleIn = (burst: InLine[]) => burst.map(({ findings }) => comparableFaces(findings!.faces))
  const [was, is] = [peopleIn(before), peopleIn(now)]
  // If one side shows nobody, all may have turned away there.
  if ((sharedFaces(was, is) ?? 1) < OTHER_PEOPLE) return true
  // A couple with her parents, then with his.
  return hasSomebodyLeft(was, is) && hasSomebodyLeft(is, was)
}

/** Returns the image and its neighbours in one direction, up to the first pause. */
export function burstOf<Shot extends Taken & { before?: Shot; after?: Shot }>(
  image: Shot,
  way: 'before' | 'after',
): Shot[] {
  const burst = [image]
  for (let next = image[way]; next && burst.length < PHOTOGRAPHS_BESIDE; next = next[way]) {
    if (!(Math.abs(pauseBetween(burst.at(-1)!, next)) <= SHORT_PAUSE)) break
    burst.push(next)
  }
  return burst
}

const pauseBetween = (previous: Taken, image: Taken): number =>
  (image.capturedAt ?? Number.NaN) - (previous.capturedAt ?? Number.NaN)
