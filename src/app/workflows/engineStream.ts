import { openEngineEvents } from '../../clients/engine/events.ts'
import { markQuorrinReady } from '../../clients/engine/ready.ts'
import { notifyReady } from '../../clients/engine/streamState.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { listen } from '../../core/listeners.ts'
import { stage } from '../../pictures/stage.ts'
import { readProjects } from '../../projects/requests.ts'
import { backupsForgotten, fetchIncompleteIngestions } from '../../projects/state.ts'
import { readImages } from '../../viewer/readImages.ts'
import { roomEvents } from '../rooms.ts'
import { appStore } from '../store.ts'

/** Receives the engine's events, from its first answer until the application closes. */
export function engineStreamWorkflow(): void {
  const open = () =>
    openEngineEvents(roomEvents, () => {
      notifyReady()
      void authTokenStore.sendUserToEngine() // an engine that has restarted does not know the user
      // Repeats what failed or was missed while the engine was away.
      stage.retry()
      void readProjects()
      appStore.dispatch(fetchIncompleteIngestions())
      appStore.dispatch(backupsForgotten())
      const { projectId, isReady } = appStore.getState().images
      if (projectId && isReady) void readImages(projectId)
    })
  listen({ actionCreator: markQuorrinReady, effect: open })
}
