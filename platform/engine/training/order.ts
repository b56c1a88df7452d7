import type { EngineStyle, TrainingCatalog } from '../contract.ts'
import type { Place } from '../drives/places.ts'

/** What a style should learn from. It stays in the database until the style has learned it. */
export interface Order {
  lrcats: TrainingCatalog[]
  /** Undefined stands for the kind of most edits. */
  kind?: EngineStyle['preset_type']
  /** One of several looks that were found in the edits. It consists of the edits that are closest to its centre. */
  look?: { middles: number[][]; own: number }
  /**
   * The share of the photographer's work with this look, 1 at most. Unknown for styles that the photographer started.
   */
  share?: number
  /** Photographs that the photographer changed after this style had edited them. */
  corrections?: Correction[]
  /** Photographs that the photographer kept as the style had edited them. */
  kept?: KeptEdits
  /** How far the style has followed corrections since it last learned, from 0 to 1. */
  belief?: number
  /** The drives that the catalogs are on. */
  places?: Record<string, Place>
  /** Milliseconds since 1970. */
  orderedAt: number
  isDone?: boolean
}

/** `belief` is the sum of how far the style followed corrections when it edited each photograph. */
export interface KeptEdits {
  count: number
  belief: number
}

export interface Correction {
  lrcat_path: string
  files: string[]
}
