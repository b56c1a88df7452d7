import { featureFlagClient } from '../../clients/flags/client.ts'
import {
  allFeatureToggles,
  describeToggleVariant,
  enabledFlagNames,
  enabledFlagVariants,
} from '../../clients/flags/flags.ts'
import { flagOverrideStore } from '../../clients/flags/overrides.ts'

const checkFeatureFlag = (name: string) =>
  allFeatureToggles().find(toggle => toggle.name === name) ?? { enabled: false }

const changed = (name: string, change: () => void) => {
  change()
  return checkFeatureFlag(name)
}

export const flagTools = {
  checkFeatureFlag,
  setFeatureFlag: (name: string, enabled: boolean) => changed(name, () => flagOverrideStore.setEnabled(name, enabled)),
  setFeatureFlagVariant: (name: string, variant: string, payload?: unknown) =>
    changed(name, () => flagOverrideStore.setVariant(name, variant, payload)),
  clearFeatureFlagOverride: (name: string) => changed(name, () => flagOverrideStore.clear(name)),
  clearAllFeatureFlagOverrides: () => flagOverrideStore.clearAll(),
  showFeatureFlagOverrides: () => flagOverrideStore.getSnapshot(),
  showEnabledFeatureFlags: () => enabledFlagNames(allFeatureToggles()),
  showFeatureFlagVariants: () => enabledFlagVariants(allFeatureToggles()),
  showFeatureFlagContext: () => featureFlagClient.context,
  showFeatureFlagSummary: () => ({
    enabled: enabledFlagNames(allFeatureToggles()),
    variants: Object.fromEntries(allFeatureToggles().map(toggle => [toggle.name, describeToggleVariant(toggle)])),
    overridden: Object.keys(flagOverrideStore.getSnapshot()).sort(),
    context: featureFlagClient.context,
  }),
}
