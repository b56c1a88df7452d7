import { CROP_TOO_LARGE } from '../../../platform/engine/contract.ts'
import { listen } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import { refusedImagesRead } from '../../images/history.ts'
import { decisionsRefused } from '../../images/images.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { readImages } from '../readImages.ts'
import { viewerToastHandle } from '../viewerToast.ts'

/**
 * Tells the photographer which changes the engine has refused, and reads the images again, since nothing may look as if
 * it were saved when it is not.
 */
export function refusalsWorkflow(): void {
  listen({
    actionCreator: decisionsRefused,
    async effect({ payload: { projectId, refused } }, { getState, dispatch }) {
      log.error('The engine refused decisions about images', refused.slice(0, 10))
      viewerToastHandle.clearToast() // it says that the change was made
      const { length: crops } = refused.filter(({ title }) => title === CROP_TOO_LARGE)
      const count = refused.length - crops
      if (crops) toast.error({ messageId: 'viewer.unsaved.cropRefused', values: { count: crops } })
      if (count) toast.error({ messageId: 'viewer.unsaved.refused', values: { count } })
      if (projectId !== getState().images.projectId || !(await readImages(projectId))) return
      dispatch(refusedImagesRead({ projectId, ids: refused.map(({ id }) => id) }))
    },
  })
}
