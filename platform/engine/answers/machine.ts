import { CAPABILITIES, SCAN_MODELS } from '../contract.ts'
import type { Engine } from '../engine.ts'
import type { Answers } from '../router.ts'

export function answerMachine(_engine: Engine): Answers {
  return {
    listCapabilities: () => ({
      data: CAPABILITIES.map(id => ({ type: 'capability', id, attributes: { available: true } })),
    }),
    listScanModels: () => ({
      data: SCAN_MODELS.map(id => ({ type: 'scan_model', id, attributes: { load_status: 'loaded' } })),
    }),
    setSession: () => ({}),
    setFeatureFlags: () => ({}),
    listIncompleteIngests: () => ({ data: [] }),
    installPlugin: () => ({}),
    uninstallPlugin: () => ({}),
    getPluginState: () => ({}),
    listStyles: () => [],
  }
}
