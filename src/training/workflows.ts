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
  trainingProviderWorkflow,
  trainingStatisticsWorkflow,
  modifiedStyleWorkflow,
  observedProfilesWorkflow,
  followAutomaticRun,
  reindexCatalogsOnDriveMount,
  styleBackgroundWorkflow,
]

/** Makes training available, so that every button for it appears. */
function trainingProviderWorkflow(): void {
  provideTraining({
    apc: apcController,
    startDiscovery: startCatalogDiscovery,
    countAvailableImages: () => catalogListStore.getSnapshot().totalAvailable,
  })
}

/** Searches all drives for catalogs. Somebody about to train a style does not wait for the search at startup. */
export function startCatalogDiscovery(): void {
  mountedDrivesStore.startDiscovery()
  catalogDiscoveryManager.startDiscovery()
}

/** Runs after startup, once nothing else is waiting for the drives. */
export function startCatalogDiscoveryUnlessOff(): void {
  const isAskedFor = mountedDrivesStore.hasStarted // a request for catalogs came first
  if (!isAskedFor && !isFeatureEnabled('disableCatalogDiscoveryOnStartup')) startCatalogDiscovery()
}
