/*
 * Turns the engine's answer about duplicates into rows for display, and judges the levels of a
 * comparison. `diagnosticRows` makes the rows, `levelsOf` gives the levels of one row in display
 * order, and `levelOutcome` rates a level by its place relative to the one that ended the
 * comparison. The rating depends on the order of `duplicateDiagnosticLevels`.
 */
import type { getDuplicateDiagnostics } from '../../../clients/engine/tuning.ts'

type Answer = Awaited<ReturnType<typeof getDuplicateDiagnostics>>

/** The levels in the order of the engine's gates. */
export const duplicateDiagnosticLevels = ['metadata', 'faces', 'gaze', 'pose', 'segmentation']

/** The result of a comparison with another photograph. */
export interface DiagnosticRow {
  id: string
  comparatorAssetId: string
  comparatorLabel: string
  status: string
  filteredAtLevel: string | null
  filteredReason: string | null
  levels: Readonly<Record<string, Readonly<Record<string, unknown>>>>
}

/** Returns the comparisons, sorted by capture time. */
export function diagnosticRows({ assessments, comparatorsById }: Answer): DiagnosticRow[] {
  // Comparators that are unknown or have no capture time count as infinitely late and come last.
  const takenAt = (id: string) => comparatorsById[id]?.captureTimestamp ?? Number.POSITIVE_INFINITY
  return assessments
    .toSorted((a, b) => {
      const [one, other] = [takenAt(a.comparatorAssetId), takenAt(b.comparatorAssetId)]
      // The check for equality is needed because infinity minus infinity is NaN. Zero keeps the
      // order of the answer.
      return one === other ? 0 : one - other
    })
    .map(({ id, comparatorAssetId, filteredAtLevel, filteredReason, levels }) => ({
      id,
      comparatorAssetId,
      comparatorLabel: comparatorsById[comparatorAssetId]?.filename ?? comparatorAssetId.slice(0, 8),
      status: filteredAtLevel ? `rejected@${filteredAtLevel}` : 'confirmed',
      filteredAtLevel,
      filteredReason,
      levels: levels as DiagnosticRow['levels'],
    }))
}

/**
 * Known levels come first, in gate order. Others follow, so that none is hidden.
 */
export const levelsOf = ({ levels }: DiagnosticRow): string[] => [
  ...duplicateDiagnosticLevels.filter(level => level in levels),
  ...Object.keys(levels).filter(level => !duplicateDiagnosticLevels.includes(level)),
]

export function levelOutcome(level: string, filteredAt: string | null): 'passed' | 'failed' | 'skipped' {
  if (!filteredAt) return 'passed'
  if (level === filteredAt) return 'failed'
  // An unknown level has the index -1. If "gaze" (2) ended the comparison, "faces" (1) passed and
  // "pose" (3) was skipped.
  const [place, end] = [level, filteredAt].map(name => duplicateDiagnosticLevels.indexOf(name))
  return place! >= 0 && end! >= 0 && place! < end! ? 'passed' : 'skipped'
}
