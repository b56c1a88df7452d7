import { appStore } from '../../core/store.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { ProjectStatus } from '../../projects/model/project.ts'
import { selectImagesProject, selectIsActiveProjectMetadataRead } from '../../projects/select.ts'
import { showModal } from '../../ui/modal/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { requestDeletion } from './deleteImages.ts'

export const fileCommands = {
  DELETE_FILES: () => requestDeletion(),
  RENAME_IMAGES: () => renameImages(),
  CHANGE_CAPTURE_TIME: () => changeCaptureTimes(),
}

/** Opens the dialog for file names. They may contain the capture time or follow its order, so it must be known. */
function renameImages(): void {
  if (selectIsActiveProjectMetadataRead(appStore.getState())) appStore.dispatch(showModal({ type: 'rename-images' }))
  else
    toast.info(
      { messageId: 'loadingState.scanningMetadata', values: { timeRemaining: 'null' } },
      { id: 'metadata-scanning' },
    )
}

/**
 * Opens the dialog for capture times. With `selectedImage`, it starts with the selection instead of the whole shoot.
 * Times cannot be changed while they are still being read.
 */
function changeCaptureTimes(selectedImage = false): void {
  const state = appStore.getState()
  if (!selectHasVisibleImages(state)) return
  const isRead = ((selectImagesProject(state)?.status ?? 0) & ProjectStatus.MetadataRead) !== 0
  appStore.dispatch(
    showModal(isRead ? { type: 'change-capture-time', selectedImage } : { type: 'reading-capture-times-modal' }),
  )
}
