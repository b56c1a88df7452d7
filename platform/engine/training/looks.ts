import type { OwnEdit } from '../catalogs/developText.ts'
import type { EditedImage } from '../catalogs/questions.ts'
import { HUES } from '../develop/settings.ts'
import type { Order } from './order.ts'

/** A look that the photographer uses again and again. */
interface Look extends Pick<Order, 'kind' | 'look'> {
  size: number
}

const MOST_LOOKS = 3
/** The silhouette from which two groups are two looks. The usual variation within one look reaches 0.2. */
const APART = 0.4
/** Light differs from shoot to shoot, and tones with it. That alone does not make another look. */
const LEAST_DISTANCE = 0.35
/** A larger sample gives the same looks. */
const SAMPLED = 600
const ROUNDS = 12
/** A look needs at least this share of the edits of its kind. */
const LEAST_SHARE = 0.15

/**
 * Returns up to three looks, the most frequent first. Black and white is a look of its own, and colour edits are split
 * only if they clearly form groups.
 */
export function findLooks(edits: readonly EditedImage[]): Look[] {
  const [grey, colour] = [true, false].map(isGrey =>
    edits.filter(({ edit }) => !!edit.settings.greyMix === isGrey).map(({ edit }) => traitsOf(edit)),
  )
  const room = MOST_LOOKS - (grey!.length ? 1 : 0)
  const looks = (kind: 'colour' | 'bw', traits: number[][], most: number): Look[] => {
    if (!traits.length) return []
    const middles = groupsOf(traits, most)
    const sizes = middles.map((_, own) => traits.filter(trait => nearestLook(trait, middles) === own).length)
    if (middles.length === 1) return [{ kind, size: traits.length }]
    return middles.map((_, own) => ({ kind, size: sizes[own]!, look: { middles, own } }))
  }
  return [...looks('colour', colour!, room), ...looks('bw', grey!, 1)].sort((a, b) => b.size - a.size)
}

/** Returns what stays the same in a look, whatever the photograph shows. Exposure and white balance do not. */
export function traitsOf(edit: OwnEdit): number[] {
  const { contrast, highlights, shadows, whites, blacks } = edit.settings
  return [...[contrast, highlights / 2, shadows / 2, whites, blacks].map(value => value / 100), ...colouringOf(edit)]
}

/** Returns everything that makes a look except its light. */
export function colouringOf({ settings }: OwnEdit): number[] {
  const { saturation = 0, vibrance = 0, curve, colours = {} } = settings
  const hues = HUES.flatMap(name => {
    const { hue = 0, saturation = 0, luminance = 0 } = colours[name] ?? {}
    return [hue, saturation, luminance]
  })
  const drawn = [32, 64, 128, 192, 224].map(x => (curve ? 2 * (curveValueAt(curve, x) - x) : 0))
  return [saturation, vibrance, ...drawn, ...hues].map(value => value / 100)
}

/** Whether a photograph was given another look. A change of light alone is a correction of the same look. */
export function isOtherLook(one: OwnEdit, other: OwnEdit): boolean {
  const [own, their] = [one, other].map(profileOf)
  return (
    !one.settings.greyMix !== !other.settings.greyMix ||
    (!!own && !!their && own !== their) ||
    distance(colouringOf(one), colouringOf(other)) > LEAST_DISTANCE
  )
}
function profileOf({ settings: { further = {} } }: OwnEdit): unknown {
  return (further.Look as { Name?: string } | undefined)?.Name ?? further.CameraProfile
}

export function curveValueAt(curve: readonly [number, number][], x: number): number {
  const after = curve.findIndex(point => point[0] >= x)
  if (after <= 0) return curve.at(after)![1]
  const [[x0, y0], [x1, y1]] = [curve[after - 1]!, curve[after]!]
  return y0 + ((x - x0) / (x1 - x0 || 1)) * (y1 - y0)
}

const distance = (one: readonly number[], other: readonly number[]) =>
  Math.hypot(...one.map((value, at) => value - other[at]!))

/** Returns the index of the nearest look. */
export function nearestLook(traits: readonly number[], middles: readonly number[][]): number {
  const distances = middles.map(middle => distance(traits, middle))
  return distances.indexOf(Math.min(...distances))
}

/** Returns the centres of the groups, or a single centre if there are none. */
function groupsOf(traits: readonly number[][], most: number): number[][] {
  const every = Math.max(1, traits.length / SAMPLED)
  const sample = Array.from({ length: Math.min(SAMPLED, traits.length) }, (_, at) => traits[Math.floor(at * every)]!)
  let best = { middles: [middleOf(sample)], score: APART }
  for (let count = 2; count <= most; count++) {
    const middles = kMeans(sample, count)
    const sizes = middles.map((_, own) => sample.filter(trait => nearestLook(trait, middles) === own).length)
    if (Math.min(...sizes) < LEAST_SHARE * sample.length) continue
    const areAlike = middles.some((one, at) =>
      middles.some((other, b) => b < at && distance(one, other) < LEAST_DISTANCE),
    )
    if (areAlike) continue
    const score = silhouette(sample, middles)
    if (score > best.score) best = { middles, score }
  }
  return best.middles
}

/** Finds the centres of groups, starting with edits that are far apart. */
function kMeans(traits: readonly number[][], count: number): number[][] {
  let middles = [middleOf(traits)]
  for (let at = 0; at < count; at++) {
    const away = traits.map(trait => Math.min(...middles.map(middle => distance(trait, middle))))
    const farthest = traits[away.indexOf(quantile(away, 0.98))]!
    middles = at ? [...middles, farthest] : [farthest]
  }
  for (let round = 0; round < ROUNDS; round++) {
    const groups = Map.groupBy(traits, trait => nearestLook(trait, middles))
    middles = middles.map((middle, own) => (groups.has(own) ? middleOf(groups.get(own)!) : middle))
  }
  return middles
}
const quantile = (values: readonly number[], share: number) =>
  values.toSorted((a, b) => a - b)[Math.floor(share * (values.length - 1))]!

const middleOf = (traits: readonly number[][]) =>
  traits[0]!.map((_, at) => traits.reduce((sum, trait) => sum + trait[at]!, 0) / traits.length)

/** Returns how much closer edits are to their own group than to the next one, 1 at most. */
function silhouette(traits: readonly number[][], middles: readonly number[][]): number {
  const groups = traits.map(trait => nearestLook(trait, middles))
  const scores = traits.map((trait, index) => {
    const sums = middles.map(() => ({ total: 0, count: 0 }))
    for (const [other, their] of traits.entries()) {
      if (other === index) continue
      const sum = sums[groups[other]!]!
      sum.total += distance(trait, their)
      sum.count++
    }
    const means = sums.map(({ total, count }) => total / (count || 1))
    const own = means[groups[index]!]!
    const next = Math.min(...means.filter((_, group) => group !== groups[index]))
    return (next - own) / (Math.max(next, own) || 1)
  })
  return scores.reduce((sum, score) => sum + score, 0) / scores.length
}
