import { isFeatureEnabled } from '../clients/flags/flags.ts'
import type { Workflow } from '../core/listeners.ts'
import { provideTraining } from '../styles/training.ts'
import { apcController } from './automatic/controller.ts'
import { observedProfilesWorkflow } from './automatic/observer.ts'
import { followAutomaticRun } from './automatic/triggers.ts'
import { styleBackgroundWorkflow } from './background.ts'
import { catalogListStore, modifiedStyleWorkflow } from './catalogs/catalogList.ts'
import { catalogDiscoveryManager } from './catalogs/discovery.ts'
import { mountedDrivesStore } from './catalogs/mountedDrives.ts'
import { reindexCatalogsOnDriveMount } from './catalogs/reindexing.ts'
import { trainingStatisticsWorkflow } from './statistics.ts'
import { styleTabsWorkflow } from './tabs.ts'

export const trainingWorkflows: readonly Workflow[] = [
  styleTabsWorkflow,
  waysToTraining,
  trainingStatisticsWorkflow,
  modifiedStyleWorkflow,
  observedProfilesWorkflow,
  followAutomaticRun,
  reindexCatalogsOnDriveMount,
  styleBackgroundWorkflow,
]

/** From now on presets can be made: everything that leads there shows. */
function waysToTraining(): void {
  provideTraining({
    apc: apcController,
    startDiscovery: startCatalogDiscovery,
    countAvailableImages: () => catalogListStore.getSnapshot().totalAvailable,
  })
}

/** Looks for catalogs on all disks. Whoever is about to train a style does not wait for the start. */
export function startCatalogDiscovery(): void {
  mountedDrivesStore.startDiscovery()
  catalogDiscoveryManager.startDiscovery()
}

/** For the start of the program, once nobody waits for the disks any more. */
export function startCatalogDiscoveryUnlessOff(): void {
  const isAskedFor = mountedDrivesStore.hasStarted // somebody was quicker
  if (!isAskedFor && !isFeatureEnabled('disableCatalogDiscoveryOnStartup')) startCatalogDiscovery()
}
