import type { EngineStyle, TrainingCatalog } from '../contract.ts'
import type { Place } from '../drives/places.ts'

/** What a style is to learn from. It lies in the database until it has. */
export interface Order {
  lrcats: TrainingCatalog[]
  /** Undefined: whatever most of the edits are. */
  kind?: EngineStyle['preset_type']
  /** One of several looks that were found in the edits: the one to which most belong that are nearest to its middle. */
  look?: { middles: number[][]; own: number }
  /** How much of the photographer's work has this look: 1 at most. Of styles that were ordered by hand nobody knows. */
  share?: number
  /** Photographs that the photographer changed after this style had edited them. */
  corrections?: Correction[]
  /** Others, which they left as it had edited them. Of orders of earlier versions it is only known how many. */
  kept?: Kept | number
  /** How far it follows corrections since it learned last: 1 at most. */
  belief?: number
  /** On which drives the catalogs lie. */
  places?: Record<string, Place>
  /** Milliseconds since 1970. */
  orderedAt: number
  isDone?: boolean
}

/** `belief`: the sum of how far the style followed corrections when it edited each of them. */
export interface Kept {
  count: number
  belief: number
}

export interface Correction {
  lrcat_path: string
  files: string[]
}
