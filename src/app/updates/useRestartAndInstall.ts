import { useCallback } from 'react'
import { useStore } from 'react-redux'
import { log } from '../../core/log.ts'
import type { RootState } from '../../core/store.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { saveStateForUpdate } from '../../projects/state.ts'
import { selectActiveTab } from '../../projects/tabs.ts'
import { savePendingWork } from '../leaving.ts'

/**
 * Returns a function that restarts the application to install an update. The same project and photograph open again
 * afterwards. It resolves to false if ratings or other decisions would be lost.
 */
export function useRestartAndInstall(): () => Promise<boolean> {
  const store = useStore<RootState>()
  return useCallback(async () => {
    const state = store.getState()
    const activeImageId = selectActiveImageId(state)
    const { entityType, entityId } = selectActiveTab(state) ?? {}
    const isProject = entityType === 'project' && entityId
    const savedState = activeImageId && isProject ? { activeImageId, activeProjectId: entityId } : null
    store.dispatch(saveStateForUpdate({ savedState }))
    if (!(await savePendingWork({ mayStay: true }))) return false
    log.info('[Update] sending restart-and-install-update IPC to main')
    tessaryApi.messages.send('restart-and-install-update')
    return true
  }, [store])
}
