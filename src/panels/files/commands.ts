import { appStore } from '../../core/store.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { ProjectStatus } from '../../projects/model/project.ts'
import { selectImagesProject } from '../../projects/select.ts'
import { showModal } from '../../ui/modal/state.ts'
import { requestDeletion } from './deleteImages.ts'

export const fileCommands = {
  DELETE_FILES: () => requestDeletion(),
  RENAME_IMAGES: () => void appStore.dispatch(showModal({ type: 'rename-images' })),
  CHANGE_CAPTURE_TIME: () => changeCaptureTimes(),
}

/** `selectedImage`: for what is looked at, not for the shoot. Times that are still being read cannot be changed. */
export function changeCaptureTimes(selectedImage = false): void {
  const state = appStore.getState()
  if (!selectHasVisibleImages(state)) return
  const isRead = ((selectImagesProject(state)?.status ?? 0) & ProjectStatus.MetadataRead) !== 0
  appStore.dispatch(
    showModal(isRead ? { type: 'change-capture-time', selectedImage } : { type: 'reading-capture-times-modal' }),
  )
}
