import type { AppWindow } from '../../platform/runtime/types.ts'
import type { QuorrinManager } from './engine/engine.ts'
import { log } from './support/log.ts'

let mainWindow: AppWindow | undefined
let quorrinManager: QuorrinManager | undefined
let online = true

/** Values that the parts of the main process share. */
export const store = {
  getMainWindow: () => mainWindow,
  setMainWindow: (window: AppWindow | undefined) => {
    mainWindow = window
  },
  getQuorrinManager: () => quorrinManager,
  setQuorrinManager: (manager: QuorrinManager | undefined) => {
    quorrinManager = manager
  },
  getIsOnline: () => online,
  setIsOnline: (isOnline: boolean) => {
    log.debug(`isOnline was: ${online} and is now ${isOnline}`)
    online = isOnline
  },
}
