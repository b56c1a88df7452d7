import type { FocusScoreMode } from '../../../images/model/filter.ts'

/** Whether the chosen scores show photographs with this score. */
export function isScoreShown(score: number, chosen: readonly number[], mode: FocusScoreMode): boolean {
  if (!chosen.length) return false
  if (mode === 'filter-above') return score >= Math.min(...chosen)
  if (mode === 'filter-below') return score <= Math.max(...chosen)
  return chosen.includes(score)
}
