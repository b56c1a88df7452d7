import { unsavedCount, unsavedEdits } from '../../images/unsaved.ts'

/** Waits until the last ratings have reached the engine, which writes them into side files. */
export async function waitForSavedDecisions(signal: AbortSignal): Promise<void> {
  if (!unsavedEdits.size) return
  await new Promise<void>(resolve => {
    const look = () => {
      if (unsavedEdits.size && !signal.aborted) return
      stop()
      signal.removeEventListener('abort', look)
      resolve()
    }
    const stop = unsavedCount.subscribe(look)
    signal.addEventListener('abort', look)
  })
}
