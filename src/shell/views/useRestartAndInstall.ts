import { useCallback } from 'react'
import { useStore } from 'react-redux'
import { log } from '../../core/log.ts'
import { persistor } from '../../core/rootWorkflow.ts'
import { selectActiveTab } from '../../core/state.ts'
import type { RootState } from '../../core/store.ts'
import { saveStateForUpdate } from '../../projects/state.ts'
import { selectActiveImageId } from '../../viewer/select.ts'

/** Restarts into the update, which opens the same project and photograph again. */
export function useRestartAndInstall(): () => Promise<void> {
  const store = useStore<RootState>()
  return useCallback(async () => {
    const state = store.getState()
    const activeImageId = selectActiveImageId(state)
    const tab = selectActiveTab(state)
    if (activeImageId && tab?.entityType === 'project' && tab.entityId) {
      store.dispatch(saveStateForUpdate({ savedState: { activeImageId, activeProjectId: tab.entityId } }))
      await persistor.flush().catch(error => log.warn('[Update] the place could not be remembered', String(error)))
    }
    log.info('[Update] sending restart-and-install-update IPC to main')
    tessaryApi.messages.send('restart-and-install-update')
  }, [store])
}
