import { existsSync } from 'node:fs'
import { stepsOf } from '../catalogs/history.ts'
import { toMillennium } from '../catalogs/open.ts'
import { type EditedImage, readEdits } from '../catalogs/questions.ts'
import { ADJUSTED, type DevelopSettings } from '../develop/settings.ts'
import type { WhiteBalance } from '../develop/whiteBalance.ts'
import { colouringOf, isOtherLook } from './looks.ts'
import type { Correction, Kept } from './order.ts'

/**
 * What a style has given a photograph. `white`: null where it kept the camera's white balance; `belief`: how far it followed
 * corrections by then.
 */
export interface Given {
  file: string
  settings: DevelopSettings & { white?: WhiteBalance | null; belief?: number }
  /** Milliseconds since 1970. */
  givenAt: number
}

/** By the path of the catalog: where it is noted what it holds. */
type Indexes = Record<string, string>

/**
 * Photographs that came into a catalog as a style had made them, and were changed there; and those that were kept as they
 * were. Others look otherwise, too: those that were edited before the style was tried on them.
 */
export function findCorrections(given: readonly Given[], indexes: Indexes): { found: Correction[]; kept: Kept } {
  const known = new Map(given.map(one => [one.file, one]))
  const isLater = (file: string, editedAt: number) => editedAt >= toMillennium(known.get(file)?.givenAt ?? Infinity)
  const kept = new Set<string>()
  const found = Object.entries(indexes).flatMap(([lrcat_path, index]) => {
    const edits = editsOfFiles(lrcat_path, index, [...known.keys()], isLater).filter(({ file }) => known.has(file))
    const [changed = [], same = []] = [true, false].map(isChanged =>
      edits.filter(({ file, edit }) => isOther(edit, known.get(file)!.settings) === isChanged),
    )
    for (const { file } of same) kept.add(file)
    const files = whereGiven(lrcat_path, changed, known)
    return files.length ? [{ lrcat_path, files }] : []
  })
  const corrected = new Set(found.flatMap(({ files }) => files))
  const left = [...kept.difference(corrected)].map(file => known.get(file)!.settings.belief ?? 0)
  return { found, kept: { count: left.length, belief: left.reduce((sum, belief) => sum + belief, 0) } }
}

/** Of a catalog that any photograph came to lie in: when it is away or has been deleted, the others still count. */
export const editsOfFiles = (
  lrcat_path: string,
  index: string,
  files: readonly string[],
  isWanted?: (file: string, editedAt: number) => boolean,
): EditedImage[] =>
  existsSync(lrcat_path) ? readEdits({ lrcat_path, index, filters: {}, files, isWanted, most: files.length * 2 }) : []

/**
 * Those that had the look of the style for a while, and were given no other one. Where the history tells no looks, whatever was
 * done since counts.
 */
function whereGiven(lrcat_path: string, changed: readonly EditedImage[], known: ReadonlyMap<string, Given>): string[] {
  if (!changed.length) return []
  const since = toMillennium(Math.min(...changed.map(({ file }) => known.get(file)!.givenAt)))
  const images = changed.map(({ image }) => image)
  const steps = Map.groupBy(stepsOf(lrcat_path, images, since), ({ image }) => image)
  const corrected = changed.filter(({ image, file, edit }) => {
    const { settings, givenAt } = known.get(file)!
    const later = (steps.get(image) ?? []).filter(({ doneAt }) => doneAt >= toMillennium(givenAt))
    const looks = later.flatMap(({ edit }) => (edit ? { ...edit.settings, white: edit.white ?? null } : []))
    const former = looks.length ? looks.find(look => !isInOtherLight(look, settings)) : later.length && settings
    return !!former && isOther(edit, former) && !isOtherLook({ settings: former }, edit)
  })
  return [...new Set(corrected.map(({ file }) => file))]
}

type Compared = Omit<Given['settings'], 'warmth' | 'tint'>

const isOther = ({ settings, white }: EditedImage['edit'], given: Compared): boolean =>
  isInOtherLight({ ...settings, white: white ?? null }, given) || isInOtherColours(settings, given)

const isFar = (one = 0, other = 0) => Math.abs(one - other) > 4
const TONES = ['contrast', 'highlights', 'shadows', 'whites', 'blacks', 'saturation', 'vibrance'] as const
const isInOtherLight = (one: Compared, given: Compared): boolean =>
  Math.abs(one.exposure - given.exposure) > 0.07 ||
  TONES.some(name => isFar(one[name], given[name])) ||
  (given.white !== undefined && isOtherWhite(one.white, given.white))

/** Of photographs that were given a style long ago it is not noted how much clarity and grain they got. */
function isInOtherColours(one: Compared, given: Compared): boolean {
  const [own, their] = [one, given].map(settings => colouringOf({ settings }))
  const amount = ({ further = {} }: Compared, name: string) => Number(further[name] ?? 0)
  return (
    own!.some((value, at) => isFar(100 * value, 100 * their![at]!)) ||
    (!!given.further && ADJUSTED.some(name => isFar(amount(one, name), amount(given, name))))
  )
}
function isOtherWhite(white: WhiteBalance | null | undefined, given: WhiteBalance | null): boolean {
  if (!white || !given) return !!white !== !!given
  return Math.abs(1e6 / white.kelvin - 1e6 / given.kelvin) > 4 || Math.abs(white.tint - given.tint) > 2
}

/** Of all that is learned from, corrections count no more than this: with half of it they would decide alone what is usual. */
const MOST_SHARE = 0.4
/** So many photographs have to be edited in a style before half of what they tell is believed. */
const RELUCTANCE = 60
/** Photographs that were kept speak for what the style had learned by then: they take nothing of it back. */
export const beliefIn = (corrected: number, { count, belief }: Kept): number =>
  Math.min(corrected / (corrected + RELUCTANCE), (corrected + belief) / (corrected + count + RELUCTANCE))

/**
 * How often each photograph counts: corrections together as much as had to be corrected of what the style edited, the latest
 * most.
 */
export function countsOf(edits: readonly EditedImage[], corrected: ReadonlySet<string>, belief: number): number[] {
  const corrections = edits.filter(({ file }) => corrected.has(file)).toSorted((a, b) => a.editedAt - b.editedAt)
  const count = corrections.length
  const share = Math.min(MOST_SHARE, belief)
  const together = ((edits.length - count) * share) / (1 - share)
  const places = new Map(corrections.map((edit, place) => [edit, place + 1]))
  const ofPlace = (place: number) => Math.max(1, Math.round((together * 2 * place) / (count * (count + 1))))
  return edits.map(edit => (places.has(edit) ? ofPlace(places.get(edit)!) : 1))
}
