import { isFeatureEnabled } from '../clients/flags/flags.ts'
import type { Workflow } from '../core/listeners.ts'
import { observedProfilesWorkflow } from './automatic/observer.ts'
import { followAutomaticRun } from './automatic/triggers.ts'
import { modifiedStyleWorkflow } from './catalogs/catalogList.ts'
import { catalogDiscoveryManager } from './catalogs/discovery.ts'
import { mountedDrivesStore } from './catalogs/mountedDrives.ts'
import { reindexCatalogsOnDriveMount } from './catalogs/reindexing.ts'

export const trainingWorkflows: readonly Workflow[] = [
  modifiedStyleWorkflow,
  observedProfilesWorkflow,
  followAutomaticRun,
  reindexCatalogsOnDriveMount,
]

/** Looks for catalogs on all disks, once for each run. Whoever is about to train a style does not wait for the start. */
export function startCatalogDiscovery(): void {
  mountedDrivesStore.startDiscovery()
  catalogDiscoveryManager.startDiscovery()
}

/** For the start of the program, once nobody waits for the disks any more. */
export function startCatalogDiscoveryUnlessOff(): void {
  if (!isFeatureEnabled('disableCatalogDiscoveryOnStartup')) startCatalogDiscovery()
}
