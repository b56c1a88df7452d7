import { appStore } from '../../core/store.ts'
import { imageAttributesUpdated } from '../../images/images.ts'
import { noCrop } from '../../images/model/crop.ts'
import { selectActiveImageId, selectAllImages } from '../../images/select.ts'
import { selectActiveProject } from '../../projects/select.ts'
import { selectCachedProfiles } from '../../styles/profiles.ts'
import type { ModalRequest, ModalType } from '../../ui/modal/requests.ts'
import { showModal } from '../../ui/modal/state.ts'
import { dialogs } from '../dialogs.ts'

/** Returns the properties that each dialog needs, taken from the open project. */
function dialogSamples(): { [Type in ModalType]: Omit<Extract<ModalRequest, { type: Type }>, 'type'> } {
  const state = appStore.getState()
  const imageId = selectActiveImageId(state)
  const { id = '', name = 'Project' } = selectActiveProject(state) ?? {}
  const project = { id, name }
  const profile = selectCachedProfiles(state)[0] ?? { id: 'none', name: 'Preset' }
  return {
    preferences: {},
    ship: {},
    'filename-formula': {},
    'survey-mode': { viewType: 'images' },
    confirmation: { options: { title: 'Confirmation' } },
    'change-capture-time': {},
    'rename-images': {},
    'rename-project': { project },
    'rename-person': { projectId: id, personId: 'none', currentName: 'Somebody' },
    'rename-profile': { profile },
    'delete-profiles-confirmation': { profiles: [] },
    'delete-database-confirmation': {},
    'delete-image-confirmation': { imagesForDeletion: imageId ? [imageId] : [] },
    'delete-projects-confirmation': { projects: [] },
    'reset-password': {},
    'ingest-welcome': {},
    'reading-capture-times-modal': {},
    'reading-scenes-modal': { targetSort: 'sceneRank' },
    'reading-camera-models-and-serials-modal': {},
    'update-ready': {},
    'ingest-prompt': { mountPoint: '/' },
    'quick-ingest-prompt': { mountPoint: '/', entrypoint: 'debug' },
    'profile-preview-selected': { profile },
    'use-style-project-selector': { profile },
    'preset-type-selection': { availableTypes: { colour: true, bw: true }, onSelect: () => {} },
    'auto-rate': {},
    'zen-mode': {},
    'batch-crop': { sourceCrop: noCrop },
    'stack-duplicates': {},
    'edit-opt-out-video': {},
  }
}

let next = 0

export const dialogTools = {
  showModal: (type: ModalType, properties?: object) =>
    appStore.dispatch(showModal({ ...dialogSamples()[type], ...properties, type } as ModalRequest)),
  /** Opens all dialogs, one per call, and then starts again. */
  showNextModal() {
    const types = (Object.keys(dialogSamples()) as ModalType[]).filter(type => dialogs[type])
    const type = types[next % types.length]!
    next++
    console.log('Showing modal:', type)
    dialogTools.showModal(type)
  },
  /** Opens the dialog as if the first photograph had this many duplicates. */
  showStackModal(count = 36) {
    const [first] = selectAllImages(appStore.getState())
    if (!first)
      console.warn('dt.showStackModal: open a project with ≥1 image to get a non-zero count; showing with N=0.')
    else {
      const others = Array.from({ length: count - 1 }, (_, at) => `dt-fake-dupe-${at}`)
      const attributesToUpdate = {
        duplicateGroupId: 'dt-fake-group',
        isDuplicatePrimary: true,
        duplicateMemberAssetIds: [first.id, ...others],
      }
      appStore.dispatch(imageAttributesUpdated([{ id: first.id, attributesToUpdate }]))
    }
    dialogTools.showModal('stack-duplicates')
  },
}
