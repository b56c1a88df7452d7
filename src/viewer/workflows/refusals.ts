import { CROP_TOO_LARGE } from '../../../platform/engine/contract.ts'
import { listen } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import { refusedImagesRead } from '../../images/history.ts'
import { decisionsRefused } from '../../images/images.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { readImages } from '../readImages.ts'
import { viewerToastHandle } from '../viewerToast.ts'

/**
 * What the engine refuses must not look as if it were saved: the photographer reads of it, and the images show again
 * what the engine has.
 */
export function refusalsWorkflow(): void {
  listen({
    actionCreator: decisionsRefused,
    async effect({ payload: { projectId, refused } }, { getState, dispatch }) {
      log.error('The engine refused decisions about images', refused.slice(0, 10))
      viewerToastHandle.clearToast() // it tells of the decision
      const { length: crops } = refused.filter(({ title }) => title === CROP_TOO_LARGE)
      const count = refused.length - crops
      if (crops) toast.error({ messageId: 'viewer.unsaved.cropRefused', values: { count: crops } })
      if (count) toast.error({ messageId: 'viewer.unsaved.refused', values: { count } })
      if (projectId !== getState().images.projectId || !(await readImages(projectId))) return
      dispatch(refusedImagesRead({ projectId, ids: refused.map(({ id }) => id) }))
    },
  })
}
