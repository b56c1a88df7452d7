import { unsavedCount, unsavedEdits } from '../../images/unsaved.ts'

/** The last star may still be on its way to the engine, which writes it into the side file. */
export async function allDecisionsSaved(signal: AbortSignal): Promise<void> {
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
