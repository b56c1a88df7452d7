import { ImageStatus } from '../../platform/engine/contract.ts'
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { appStore } from '../core/store.ts'
import { addFoundImage, imageUpdates } from './engineFindings.ts'
import { normalizeAssetAttributes } from './model/assets.ts'
import { selectImage } from './select.ts'
import { unsavedEdits } from './unsaved.ts'

/** What the engine reports about single images: gathered, save for what the photographer looks at. */
export const imageEvents: EngineEventHandlers = {
  asset_preview_generated({ data: { id } }) {
    const state = appStore.getState()
    const image = selectImage(state, id)
    if (!image) return
    const update = { id, attributesToUpdate: { resolutionKey: 2, previewGeneratedAt: Date.now() } }
    if (id === state.viewer.activeImageId) imageUpdates.applyNow([update])
    else imageUpdates.queue(update)
  },
  project_asset_added({ data, included }) {
    const { projectId } = appStore.getState().images
    const project = data.relationships?.project?.data
    if (projectId && project && 'id' in project && project.id === projectId) addFoundImage(projectId, data, included)
  },
  asset_status_changed({ data: { id, attributes } }) {
    if (attributes.status !== ImageStatus.MetadataRead) {
      imageUpdates.queue({ id, attributesToUpdate: { status: attributes.status } })
      return
    }
    const found = normalizeAssetAttributes(attributes)
    imageUpdates.queue({ id, attributesToUpdate: unsavedEdits.keep(id, found, performance.now()) })
  },
}
