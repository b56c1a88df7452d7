/** Null means no limit. When sent to the engine, it restores the engine's own value. */
type Threshold = number | null
/**
 * Maps a gate to its leaves and their values. Edits have the same shape, but hold just the leaves
 * that differ from the loaded set.
 */
export type ThresholdConfig = Readonly<Record<string, Readonly<Record<string, Threshold>>>>

/** The gates in the order in which two photographs have to pass them. */
export const duplicateDetectionGates = {
  metadata: {
    label: 'Metadata',
    leaves: ['msmsSimilarityMin', 'captureTimeDiffMax', 'focusScoreDiffMax', 'greyScoreDiffMax', 'isoDiffMax'],
  },
  faces: {
    label: 'Faces',
    leaves: [
      'faceMssvMin',
      'headYawDiffMax',
      'headPitchDiffMax',
      'mouthCosineMin',
      'eyeCosineMin',
      'neutralAmbiguityLow',
      'neutralAmbiguityHigh',
    ],
  },
  gaze: { label: 'Gaze', leaves: ['gazeYawDiffMax', 'gazePitchDiffMax'] },
  pose: { label: 'Pose', leaves: ['kpMaxAbsDiffMax', 'kpHandMaxAbsDiffMax', 'phantomKeypointEntropyMax'] },
  segmentation: {
    label: 'Segmentation',
    leaves: ['iouAvgMax', 'iouDirectionalDiffMax', 'centroidDistRatioMax', 'sharpLapmDiffMax', 'sharpTengDiffMax'],
  },
} as const satisfies Record<string, { label: string; leaves: readonly string[] }>

/**
 * The keys keep the order in which the gates are written above, so checks and exports go through
 * them in that order.
 */
export const duplicateDetectionGateIds = Object.keys(duplicateDetectionGates)
/**
 * The gate has to be one of the ids above. The cast hides this from the compiler, and reading
 * `leaves` of an unknown gate would throw.
 */
const leavesOf = (gate: string): readonly string[] =>
  duplicateDetectionGates[gate as keyof typeof duplicateDetectionGates].leaves

/**
 * Rounds to three decimals and drops trailing zeros: 0.5 becomes "0.500" and then "0.5", and
 * 1.23456 becomes "1.235".
 */
export const thresholdDisplayText = (value: Threshold): string =>
  value === null ? '' : String(Number(value.toFixed(3)))

/**
 * `Number.isFinite` does not convert its argument, so the text "1" fails here just as NaN and
 * infinity do.
 */
const isThresholdValue = (value: unknown): value is Threshold => value === null || Number.isFinite(value)

/** Adds an edit. If it equals the current value, it is dropped. */
export function withThreshold(
  edits: ThresholdConfig,
  loaded: ThresholdConfig,
  gate: string,
  leaf: string,
  value: Threshold,
): ThresholdConfig {
  // A leaf that was not loaded compares as null. With 100 loaded, setting 200 stores an edit, and
  // setting 100 again removes it.
  if (value === (loaded[gate]?.[leaf] ?? null)) return withoutThreshold(edits, gate, leaf)
  // Both levels are copied, so the `edits` that were passed in stay unchanged. Spreading a gate
  // without edits adds nothing.
  return { ...edits, [gate]: { ...edits[gate], [leaf]: value } }
}

/**
 * Removes one edit and returns new edits. A gate goes with its last leaf, so edits that were all
 * taken back equal `{}`, not an object with empty gates.
 */
export function withoutThreshold(edits: ThresholdConfig, gate: string, leaf: string): ThresholdConfig {
  const { [leaf]: _, ...leaves } = edits[gate] ?? {}
  const { [gate]: __, ...gates } = edits
  return Object.keys(leaves).length ? { ...gates, [gate]: leaves } : gates
}

/**
 * The gates come from `loaded`, so edits to a gate it lacks are left out. Within a gate, the edit
 * wins even if it is null: `{ isoDiffMax: 100 }` with an edit to null gives null.
 */
export const mergeThresholdConfig = (loaded: ThresholdConfig, edits: ThresholdConfig): ThresholdConfig =>
  Object.fromEntries(Object.entries(loaded).map(([gate, leaves]) => [gate, { ...leaves, ...edits[gate] }]))

/**
 * Keeps the gates and leaves of the config and sets each value to null.
 */
export const nullThresholdConfig = (config: ThresholdConfig): ThresholdConfig =>
  Object.fromEntries(
    Object.entries(config).map(([gate, leaves]) => [
      gate,
      Object.fromEntries(Object.keys(leaves).map(leaf => [leaf, null])),
    ]),
  )

/** Returns the thresholds for a file, in the order of `duplicateDetectionGates`. */
export const exportedThresholds = (loaded: ThresholdConfig): ThresholdConfig =>
  Object.fromEntries(
    duplicateDetectionGateIds.map(gate => [
      gate,
      Object.fromEntries(
        leavesOf(gate)
          .filter(leaf => loaded[gate] && leaf in loaded[gate])
          .map(leaf => [leaf, loaded[gate]![leaf]!]),
      ),
    ]),
  )

/** Checks the content of a file. Throws an error if any part of it is invalid. */
export function checkedThresholds(file: unknown): ThresholdConfig {
  if (!isMapping(file)) throw new Error('Config must be a mapping of gates to threshold leaves')
  const accepted: Record<string, Record<string, Threshold>> = {}
  for (const gate of duplicateDetectionGateIds) {
    // A file may leave out gates. They stay absent from the result and are not filled with null.
    if (!(gate in file)) continue
    const leaves = file[gate]
    if (!isMapping(leaves)) throw new Error(`Gate "${gate}" must be a mapping of leaves to values`)
    // Values are copied into a new object one by one, after their checks. An empty gate is
    // accepted as `{}`.
    accepted[gate] = {}
    for (const [leaf, value] of Object.entries(leaves)) {
      if (!leavesOf(gate).includes(leaf)) throw new Error(`Unknown leaf "${gate}.${leaf}"`)
      if (!isThresholdValue(value)) throw new Error(`Leaf "${gate}.${leaf}" must be a finite number or null`)
      accepted[gate][leaf] = value
    }
  }
  return accepted
}

/**
 * `typeof` also gives "object" for null and for arrays, so both are excluded here. The function is
 * declared last, which works because it is first called after the module has loaded.
 */
const isMapping = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
