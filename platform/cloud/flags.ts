import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { disabledVariant, type Toggle } from './contract.ts'
import { followJsonFile } from './jsonFile.ts'

/** true: on; false: off; anything else: on, and this is its payload. */
type Flags = Record<string, unknown>

/** What the file holds after the first start. Flags without a payload take the application's own values. */
const firstFlags: Flags = {
  automaticStyleCreation: true,
  batchedCatalogIndexing: true,
  bwPresetTraining: true,
  darkMode: true,
  demoMode: false,
  disableCatalogDiscoveryOnStartup: false,
  duplicateDetection: true,
  enableEditWithDownloadedPreset: true,
  explicitOptOutAiPresetCreation: true,
  faceEmbeddingV2: true,
  featurePrototypes: ['*'],
  firstPassPlus: { configOptions: { presets: { Ruthless: {}, Balanced: {}, Cautious: {} } } },
  hideSurveyModeButton: false,
  i18nOverrides: false,
  ingestBackup: true,
  keySubjectHighlight: true,
  longOnboarding: true,
  manualPresetTraining: true,
  onboardingChecklist: true,
  prototypePreEditPanel: true,
  quickIngest: true,
  reindexCatalogsOnDriveMount: true,
  saliencyCloseUps: true,
  sessionReplayTessary: false,
  shootHighlights: true,
  shootTypeConfirmationPromptCap: 5,
  shootTypeDetection: true,
  shootTypeFeatures: true,
  shootTypeInfoPanelBehaviourExperiment: true,
  showOptInDataColectionToggle: true,
  suppressEditOptOutVideoFootage: false,
  zudav2Oviv: true,
}

/**
 * Files of earlier versions have them on. But no plug-in exists: whoever waits for its word waits for ever. And browsers on
 * macOS put no files into what is dragged out of a page: there the editing programs are started with them. Nor can this
 * cloud hold photographs.
 */
const unavailable: Flags = { shipViaPlugin: false, dragDropShipMac: false, cloudProjects: false }

/** What flags carry that are simply on, and would do nothing without it. */
const usualPayloads: Flags = {
  manualPresetTraining: { buttonLocations: { apcPill: true, createProfileBanner: true, profilesHome: true } },
  // Engines that cannot tell the kind of a shoot call it unknown: highlights would be there for those alone who choose one.
  shootTypeFeatures: {
    wedding: { keySubjectHighlightInCloseUpsPanel: true, shootHighlights: true },
    event: { keySubjectHighlightInCloseUpsPanel: true },
    unknown: { shootHighlights: true },
  },
}

/** The flags as `feature-flags.json` in the data folder has them at this moment. */
export function followFlags(dataFolder: string): () => Toggle[] {
  const path = join(dataFolder, 'feature-flags.json')
  if (!existsSync(path)) writeFileSync(path, `${JSON.stringify(firstFlags, null, 2)}\n`)
  const read = followJsonFile<Flags>(path, firstFlags)
  return () =>
    Object.entries({ ...read(), ...unavailable }).map(([name, value]) =>
      toggle(name, value === true ? (usualPayloads[name] ?? true) : value),
    )
}

export function toggle(name: string, value: unknown): Toggle {
  const enabled = value !== false && value !== null
  const payload = enabled && value !== true ? { payload: payloadOf(value) } : undefined
  const variant = payload ? { name: 'payload', enabled: true, ...payload } : disabledVariant
  return { name, enabled, variant, impressionData: false }
}

function payloadOf(value: unknown) {
  if (typeof value === 'string') return { type: 'string' as const, value }
  if (typeof value === 'number') return { type: 'number' as const, value: String(value) }
  return { type: 'json' as const, value: JSON.stringify(value) }
}
