import { resource } from '../check.ts'
import { CAPABILITIES, type DuplicateConfig, SCAN_MODELS } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { Refusal } from '../refusal.ts'
import type { Answers } from '../router.ts'
import { MIDBLINK_PENALTY } from '../settings.ts'

export function answerMachine({ drives, settings }: Engine): Answers {
  return {
    listCapabilities: () => ({
      data: CAPABILITIES.map(id => ({ type: 'capability', id, attributes: { available: true } })),
    }),
    listScanModels: () => ({
      data: SCAN_MODELS.map(id => ({ type: 'scan_model', id, attributes: { load_status: 'loaded' } })),
    }),
    setSession: () => {}, // nothing here needs the account yet: its token is not kept
    setFeatureFlags: () => {},

    async listDrives({ query }) {
      const all = await drives.list()
      if (!query?._path) return { data: all }
      const drive = await drives.holding(String(query._path))
      if (!drive) throw new Refusal(404, 'This path lies on no known drive')
      return { data: drive }
    },
    installPlugin: () => {},
    uninstallPlugin: () => {},
    getPluginState: () => ({}),

    getDuplicateConfig: () => duplicateConfig(),
    updateDuplicateConfig({ body }) {
      const changes = resource(body.data).attributes as Record<string, Record<string, number | null>>
      const kept = settings.get<Partial<DuplicateConfig>>('duplicates', {})
      for (const level of Object.keys(duplicateDefaults) as (keyof DuplicateConfig)[])
        kept[level] = merge(duplicateDefaults[level], { ...kept[level], ...changes[level] })
      settings.set('duplicates', kept)
      return duplicateConfig()
    },
    getRankingConfig: () => rankingConfig(),
    updateRankingConfig({ body }) {
      const penalty = resource(body.data).attributes.primarySubjectMidblinkPenalty
      if (penalty !== null && !(typeof penalty === 'number' && penalty >= -5 && penalty <= 0))
        throw new Refusal(400, 'The penalty must lie between -5 and 0')
      settings.set('midblinkPenalty', penalty ?? MIDBLINK_PENALTY)
      return rankingConfig()
    },
  }

  function duplicateConfig() {
    const kept = settings.get<Partial<DuplicateConfig>>('duplicates', {})
    const attributes = Object.fromEntries(
      Object.entries(duplicateDefaults).map(([level, defaults]) => [
        level,
        { ...defaults, ...kept[level as keyof DuplicateConfig] },
      ]),
    ) as DuplicateConfig
    return { data: { type: 'duplicate-detection-config' as const, id: 'current', attributes } }
  }
  function rankingConfig() {
    const primarySubjectMidblinkPenalty = settings.get('midblinkPenalty', MIDBLINK_PENALTY)
    return {
      data: { type: 'zudav2oviv-config' as const, id: 'current', attributes: { primarySubjectMidblinkPenalty } },
    }
  }
}

/** What differs from the defaults. Names that are none and values that are no numbers are refused. */
function merge(defaults: Record<string, number>, changes: Record<string, number | null>): Record<string, number> {
  const kept: Record<string, number> = {}
  for (const [name, value] of Object.entries(changes)) {
    if (!(name in defaults) || !(value === null || Number.isFinite(value)))
      throw new Refusal(400, `"${name}" cannot be set to ${value}`)
    if (value !== null && value !== defaults[name]) kept[name] = value
  }
  return kept
}

const NO_LIMIT = 3.4028234663852886e38
const duplicateDefaults: DuplicateConfig = {
  metadata: {
    msmsSimilarityMin: 0,
    captureTimeDiffMax: 10,
    focusScoreDiffMax: NO_LIMIT,
    greyScoreDiffMax: NO_LIMIT,
    isoDiffMax: NO_LIMIT,
  },
  faces: {
    faceMssvMin: 0,
    headYawDiffMax: NO_LIMIT,
    headPitchDiffMax: NO_LIMIT,
    mouthCosineMin: 0,
    eyeCosineMin: 0,
    neutralAmbiguityLow: 0,
    neutralAmbiguityHigh: 1,
  },
  gaze: { gazeYawDiffMax: NO_LIMIT, gazePitchDiffMax: NO_LIMIT },
  pose: { kpMaxAbsDiffMax: NO_LIMIT, kpHandMaxAbsDiffMax: NO_LIMIT, phantomKeypointEntropyMax: NO_LIMIT },
  segmentation: {
    iouAvgMax: NO_LIMIT,
    iouDirectionalDiffMax: NO_LIMIT,
    centroidDistRatioMax: NO_LIMIT,
    sharpLapmDiffMax: NO_LIMIT,
    sharpTengDiffMax: NO_LIMIT,
  },
}
