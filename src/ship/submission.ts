/*
 * Turns a filled-in ship form into a running transaction. It settles which styles apply, finds the
 * editing program, builds the operations from the form and hands them to the ship manager. The
 * program is looked for before the transaction is created, so a photographer who closes the file
 * dialog leaves nothing half started. Completed edits are recorded later, through a callback given
 * to the operations.
 */
import { track } from '../analytics/events/track.ts'
import { platform } from '../core/platform.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import type { Asset } from '../images/model/image.ts'
import { selectActiveProject } from '../projects/select.ts'
import { type Profile, selectCachedProfiles } from '../styles/profiles.ts'
import { profilesActions } from '../styles/profilesState.ts'
import { selectStyleIdForImageOrNone } from '../styles/select.ts'
import type { Translate } from '../ui/locales/useTranslation.ts'
import { shipManager } from './manager.ts'
import { currentProfiles } from './model/form.ts'
import type { SentShipForm } from './model/formData.ts'
import { shipOperations } from './model/formOperations.ts'
import type { EditingProgramId } from './model/programs.ts'
import { canDragDropShip, editingProgramLabel } from './model/programs.ts'
import { keepsOwnPresets, stylesFor } from './model/styleChoice.ts'
import { hasShippedWithEdit } from './remembered.ts'
import { getEditingProgramPath, selectCustomEditingProgramPath } from './select.ts'
import { updateCustomEditingProgramPath } from './state.ts'
import { ShipTransaction } from './transaction.ts'
import { forgetRequestedStyle } from './workflows.ts'

/** Ships the photographs as the form says. Returns false and does nothing when the editing program is missing. */
export async function submitShipForm(form: SentShipForm, t: Translate): Promise<boolean> {
  const state = appStore.getState()
  const { values, data, modalId } = form
  const project = selectActiveProject(state)
  const chosen = data.isEditToggledOn ? currentProfiles(values.edit.selectedProfiles, selectCachedProfiles(state)) : []
  // Undefined means that the photographs do not keep their own presets. An empty map means that
  // they do, but none of them has a preset on offer.
  const ownPresets = keepsOwnPresets(values.edit) ? ownPresetsOf(state, data.images, chosen) : undefined
  const profiles = stylesFor(values.program.shipTo, chosen, ownPresets)
  track('ship_submisson_button_clicked', {
    modal_id: modalId,
    edit_enabled: profiles.length > 0,
    ship_enabled: values.program.toggledOn,
    move_copy_enabled: values.copyMove.toggledOn,
    style_ids: profiles.map(({ id }) => id),
    image_count: data.toShipCount,
  })
  // Both events are sent before the program is looked for, so they also count submissions that end
  // without a shipment.
  track('ship_initiated', { modal_id: modalId })

  const path = values.program.toggledOn ? await pickEditingProgramPath(values.program.shipTo, t) : ''
  // Compares with undefined because an empty path is a valid answer: no program is wanted, or the
  // files will be dragged.
  if (path === undefined) return false
  // The transaction takes the id of the modal, so its analytics can be matched with the events
  // above.
  const transaction = new ShipTransaction({
    imageIds: Array.from(data.images, ({ id }) => id),
    projectId: project?.id ?? '',
    transactionId: modalId,
  })
  const operations = shipOperations(values, {
    profiles,
    ownPresets,
    programPath: path,
    imageIds: transaction.imageIds,
    toShipCount: data.toShipCount,
    currentCatalog: data.currentCatalog,
    recentCatalog: data.recentCatalogs[0],
    isPluginThere: selectIsFlagEnabled(state, 'shipViaPlugin'),
    // Runs when the operations call it, not on submission. It keeps the profiles and project of
    // this moment, even if another project is active by then.
    onEdited: () => recordEdits(form, profiles, project),
  })
  // The transaction runs the operations in the order in which they are added.
  for (const operation of operations) transaction.addOperation(operation)
  if (profiles.length) {
    hasShippedWithEdit.set(true)
    appStore.dispatch(profilesActions.setOverrideNextShipEditWithProfile(null))
  }
  // The run is not awaited. True therefore means that the shipment was handed over, not that it
  // succeeded.
  shipManager.run(transaction)
  return true
}

/**
 * Maps image ids to style ids, leaving out images whose style is not among the profiles. With A
 * and B on offer, an image with B is entered and one with C is not.
 */
function ownPresetsOf(state: RootState, images: Iterable<Asset>, profiles: readonly Profile[]): Map<string, string> {
  const offered = new Set(profiles.map(({ id }) => id))
  const presets = new Map<string, string>()
  for (const { id } of images) {
    const styleId = selectStyleIdForImageOrNone(state, id)
    if (styleId && offered.has(styleId)) presets.set(id, styleId)
  }
  return presets
}

function recordEdits(
  form: SentShipForm,
  profiles: readonly Profile[],
  project: ReturnType<typeof selectActiveProject>,
) {
  const { dispatch, getState } = appStore
  if (project) forgetRequestedStyle(project.id)
  for (const { id, name, author } of profiles) {
    dispatch(
      profilesActions.addCompletedEdit({
        date: new Date().toISOString(),
        imageCount: form.data.toShipCount,
        profileId: id,
        projectId: project?.id ?? '',
        projectName: project?.name,
        modalId: form.modalId,
        profileName: name,
        profileAuthor: author,
      }),
    )
    // Reads the state again for each profile, because the dispatches in this loop change it.
    if (getState().profiles.promptToUsePresets.includes(id)) dispatch(profilesActions.clearPromptToUsePresets())
  }
}

// ------------------------------------------------------------------------------------------------ the program

const USUAL_PATHS: Partial<Record<EditingProgramId, string>> =
  platform === 'windows' ? { lightroomClassic: 'C:\\Program Files\\Adobe\\Adobe Lightroom Classic\\Lightroom.exe' } : {}

/** Returns the program's path. Empty when the photographer drags the files, undefined when it was not found. */
async function pickEditingProgramPath(id: EditingProgramId, t: Translate): Promise<string | undefined> {
  const state = appStore.getState()
  if (canDragDropShip(id, selectIsFlagEnabled(state, 'dragDropShipMac'))) return ''
  // The photographer's own choice comes first, then the path found on the computer, then the usual
  // one. Each is checked on disk, so a choice that no longer exists falls through to the next.
  for (const path of [selectCustomEditingProgramPath(state, id), getEditingProgramPath(state, id), USUAL_PATHS[id]])
    if (path && (await tessaryApi.fileSystem.checkPathExists(path))) return path

  // Reached only when no known path exists, so the photographer has to point to the program.
  track('pick_editing_program_path', { editing_program: id })
  const values = { programName: editingProgramLabel(id, t) ?? id }
  const { filePaths } = await tessaryApi.dialog.showOpenDialog(
    platform === 'windows'
      ? {
          defaultPath: 'C:\\Program Files\\',
          title: t({ id: 'ship.locateProgram.windows.title', values }),
          buttonLabel: t({ id: 'ship.locateProgram.windows.buttonLabel', values }),
          properties: ['openFile'],
          filters: [{ name: t('ship.locateProgram.windows.executablesFilter'), extensions: ['exe'] }],
        }
      : {
          defaultPath: '/Applications',
          title: t({ id: 'ship.locateProgram.macOS.message', values }),
          buttonLabel: t({ id: 'ship.locateProgram.macOS.buttonLabel', values }),
          properties: ['openFile'],
          filters: [{ name: t('ship.locateProgram.macOS.appsFilter'), extensions: ['app'] }],
        },
  )
  // Undefined when the dialog returns no file, which makes `submitShipForm` return false.
  const path = filePaths[0]
  // The next shipment to this program tries this path first and needs no dialog while it exists.
  if (path) appStore.dispatch(updateCustomEditingProgramPath({ editingProgram: id, customEditingProgramPath: path }))
  return path
}
