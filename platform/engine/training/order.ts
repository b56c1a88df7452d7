import type { EngineStyle, TrainingCatalog } from '../contract.ts'

/** What a style is to learn from. It lies in the database until it has. */
export interface Order {
  lrcats: TrainingCatalog[]
  /** Undefined: whatever most of the edits are. */
  kind?: EngineStyle['preset_type']
  /** One of several looks that were found in the edits: the one to which most belong that are nearest to its middle. */
  look?: { middles: number[][]; own: number }
  /** Milliseconds since 1970. */
  orderedAt: number
  isDone?: boolean
}
