/*
 * Hands photographs to Lightroom Classic and starts the follow-up of their import. A new catalog
 * is created first if one is asked for, then the catalog's earlier imports are read, and only then
 * is the launch requested, so that the coming import can be told from the old ones. The flow waits
 * until the progress callback reports that the command was sent, while the import settings and the
 * watch run on their own. Snapshots are requested last, when the plugin is used and a catalog is
 * known.
 */
import { request } from '../../clients/engine/request.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { log } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import type { ShipHandoff, ShipProgressCode } from '../../shell/channels.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { countTopLevelImages } from '../files.ts'
import type { ProgramArguments, ShipOperationContext } from '../model/operations.ts'
import { shipFormValuesProjectSpecific } from '../remembered.ts'
import {
  type ImportWatch,
  readLastImports,
  tellImportDialog,
  watchLightroomImportConfirmation,
} from './importConfirmation.ts'
import { requestApplySnapshots } from './snapshots.ts'

type Given = ProgramArguments & ShipOperationContext

/**
 * Uses || so that an empty path falls through to the next candidate. catalogResolution in the flow
 * below follows the same order and must change with it.
 */
export const targetCatalogOf = ({ lrCatalogPath, currentCatalog, mostRecentLRCatalog }: ProgramArguments) =>
  lrCatalogPath || currentCatalog || mostRecentLRCatalog || undefined

const AWAITING = 'awaiting-shutdown'

/** Fails with the launcher's { code }, or with undefined when the new catalog could not be created. */
export async function shipToLightroomClassicFlow(
  given: Given,
  folder: { shipAllImages: boolean; projectPath: string },
): Promise<void> {
  const { editingProgram, filesToProcess, transactionId, signal, shipWithPlugin, lrCatalogPath } = given
  if (given.shouldCreateCatalog) await createCatalogOnce(given)
  const catalog = targetCatalogOf(given)
  const former = catalog ? await readLastImports(catalog, 20) : null
  void prepareLightroomImport(transactionId, catalog)

  const files = filesToProcess.map(({ path }) => path)
  // Settles through the progress callback, or with the error if the call itself fails. The first
  // outcome counts; later codes cannot change it.
  const { promise: sent, resolve, reject } = Promise.withResolvers<ShipHandoff>()
  const handleProgress = (code: ShipProgressCode, handoff?: ShipHandoff) => {
    if (code === 'ship-command-sent-successfully') return resolve(handoff!)
    if (code === AWAITING) toast.info({ messageId: 'ship.toast.awaitingShutdown' }, { id: AWAITING })
    else if (!passing.has(code)) reject({ code })
  }
  tessaryApi.shipHelper
    .shipToLightroomClassic({
      appPath: editingProgram.path,
      files,
      ...folder,
      lrCatalogPath,
      shipWithPlugin,
      progressCallback: handleProgress,
      signal,
    })
    .catch(reject)
  const { shipImageCount } = await sent
  toast.clearToast(AWAITING)

  const watch: ImportWatch = {
    modalId: transactionId,
    catalog,
    catalogResolution: lrCatalogPath
      ? 'user_selected'
      : given.currentCatalog
        ? 'current_lr_open_catalog'
        : 'recent_catalog',
    former,
    sentAt: new Date().toISOString(),
    topLevelImages: countTopLevelImages(files, folder.projectPath),
    imageCount: files.length,
    shipCount: shipImageCount,
  }
  trackAnalyticsEvent({
    topic: 'ship_command_sent_successfully',
    data: {
      modal_id: transactionId,
      ship_all_images: folder.shipAllImages,
      image_count: files.length,
      ship_count: shipImageCount,
    },
  })
  // Not awaited, because it can go on for half an hour after the command was sent. The signal ends
  // it earlier.
  void watchLightroomImportConfirmation(watch, signal)
  if (shipWithPlugin && given.snapshot && catalog) await requestApplySnapshots(given, catalog, 'import')
}
/**
 * Codes that leave the wait open. Apart from the sent and awaiting-shutdown codes, which
 * handleProgress treats first, a code that is absent here rejects, so a new intermediate step has
 * to be added.
 */
const passing: ReadonlySet<ShipProgressCode> = new Set(['completed-shutdown', 'jogging-start', 'awaiting-start'])

/** Creates a catalog only once, because its folder must not exist before. Another attempt uses the same catalog. */
async function createCatalogOnce({ transactionId, lrCatalogPath, projectId }: Given): Promise<void> {
  if (madeFor === transactionId) return
  const { installedPhotoApplicationsAndVersions: installed } = appStore.getState().thirdParty
  try {
    await tessaryApi.shipHelper.createLightroomClassicCatalog(lrCatalogPath, installed.lightroomClassic?.version ?? '')
  } catch (error) {
    log.error('Failed to create the new catalog', error)
    toast.info({ messageId: 'ship.toast.createCatalogFailed' })
    throw undefined
  }
  // Set only after success, so that another attempt in the same transaction can try again after a
  // failure.
  madeFor = transactionId
  if (!shipFormValuesProjectSpecific.get()[projectId]) return
  // Replaces program as a whole: the two catalog fields are kept, the selection mode becomes
  // recent-catalog, and its other fields are dropped.
  shipFormValuesProjectSpecific.set(values => {
    const { chosenLrCatalog, manuallyAddedCatalogs } = values[projectId]?.program ?? {}
    const program = { catalogSelectionMode: 'recent-catalog', chosenLrCatalog, manuallyAddedCatalogs } as const
    return { ...values, [projectId]: { ...values[projectId], program } }
  })
}
let madeFor: string | undefined

/** Makes Lightroom's import include the subfolders of the chosen folder. */
export async function prepareLightroomImport(modal_id: string, catalog: string | undefined): Promise<void> {
  if (catalog) await tellImportDialog('before', modal_id, catalog)
  const body = { import_ui_should_include_subfolders: true, import_preview_build_quality: 'sbig' }
  const { error } = await request('updateLRCSettings', { body })
  trackAnalyticsEvent({ topic: 'ship_subfolder_tick', data: { modal_id, succeeded: !error } })
}
