import { appHistory } from '../../core/appHistory.ts'
import { isFinal } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectBackupsInProgress } from '../../projects/select.ts'
import { selectQuitBlockers } from '../updates/QuitConfirmation.tsx'

/** Even on battery, no computer falls asleep sooner than after a minute. */
const LOOKS_EVERY_MS = 30_000

/** Keeps the computer awake while it copies, backs up, or does other work that quitting would interrupt. */
export function keepAwakeWorkflow({ getState }: AppStore): void {
  let lock: WakeLockSentinel | undefined
  setInterval(async () => {
    if (!isWorking(getState())) await lock?.release()
    // The browser takes the lock back when the window is hidden, and refuses another one until it is visible again.
    else if (lock?.released !== false) lock = await navigator.wakeLock.request().catch(() => undefined)
  }, LOOKS_EVERY_MS)
}

function isWorking(state: RootState): boolean {
  if (isFinal(appHistory.getSnapshot())) return false // the engine was given up, and never says that its work has ended
  return selectQuitBlockers(state).length > 0 || Object.keys(selectBackupsInProgress(state)).length > 0
}
