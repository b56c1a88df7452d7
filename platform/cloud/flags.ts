import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { disabledVariant, type Toggle } from './contract.ts'
import { followJsonFile } from './jsonFile.ts'

/** `true` means on and `false` off. Any other value means on, with that value as the payload. */
type Flags = Record<string, unknown>

/** The file's content after the first start. Flags without a payload use the application's own values. */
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
 * Flags that stay off, even if the file switches them on. No plug-in exists, so the application would wait for it
 * forever. Browsers on macOS cannot drag files out of a page, so editing programs are started with the files there. And
 * this cloud cannot store photographs.
 */
const unavailable: Flags = { shipViaPlugin: false, dragDropShipMac: false, cloudProjects: false }

/** Payloads of flags that are simply on and would do nothing without one. */
const usualPayloads: Flags = {
  manualPresetTraining: { buttonLocations: { apcPill: true, createProfileBanner: true, profilesHome: true } },
  // Engines that cannot detect the kind of a shoot call it unknown. Without this, only photographers who choose a kind
  // would get highlights.
  shootTypeFeatures: {
    wedding: { keySubjectHighlightInCloseUpsPanel: true, shootHighlights: true },
    event: { keySubjectHighlightInCloseUpsPanel: true },
    unknown: { shootHighlights: true },
  },
}

/** Returns a function that gives the flags as they are in `feature-flags.json` of the data folder at that moment. */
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
