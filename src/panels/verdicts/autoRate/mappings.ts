import type { Asset, ImageDecision } from '../../../images/model/image.ts'
import type { AutoRateMapping, FirstPassPlusClass } from '../../../preferences/model/preferences.ts'

export type AutoRateMappings = Partial<Record<FirstPassPlusClass, AutoRateMapping>>
export const keep: AutoRateMapping = { type: 'none' }

/** Returns the changes for an image, or null if it stays as it is. */
function decisionOf(mapping: AutoRateMapping | undefined): Partial<Omit<ImageDecision, 'id'>> | null {
  switch (mapping?.type) {
    case 'rating':
      return { rating: mapping.value }
    case 'color':
      return { color: mapping.value }
    case 'tag':
      return { tag: mapping.value }
    case 'clear':
      return { rating: null, color: null }
    default:
      return null
  }
}

interface AutoRated {
  images: Asset[]
  decisions: Map<string, Partial<Omit<ImageDecision, 'id'>>>
  /** The number of images for each type of decision. */
  counts: Record<Exclude<AutoRateMapping['type'], 'none'>, number>
  skipped: number
}

/** Collects all decisions, so that undo reverts them in one step. */
export function autoRated(
  images: Iterable<Asset>,
  mappings: AutoRateMappings,
  classOf: (image: Asset) => string | undefined,
): AutoRated {
  const rated: AutoRated = {
    images: [],
    decisions: new Map(),
    counts: { rating: 0, color: 0, tag: 0, clear: 0 },
    skipped: 0,
  }
  for (const image of images) {
    const mapping = mappings[classOf(image) as FirstPassPlusClass]
    const decision = decisionOf(mapping)
    if (!decision || !mapping || mapping.type === 'none') {
      rated.skipped++
      continue
    }
    rated.images.push(image)
    rated.decisions.set(image.id, decision)
    rated.counts[mapping.type]++
  }
  return rated
}

export const mappingValue = (mapping: AutoRateMapping) => ('value' in mapping ? mapping.value : null)
