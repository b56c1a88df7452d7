import { secureWork } from './leaving.ts'

/** What follows the question: nothing would be cut off, or the photographer knows. Without it the program quits. */
export type Go = (mayGo: boolean) => void

/** Set while there is a view that can ask the photographer. */
export const quitQuestion: {
  ask?: (how?: 'reload', go?: Go) => void
  /** What was decided about photographs would be lost. */
  askUnsaved?: (how?: 'reload') => void
} = {}

/** The main process asks before the window goes. A page that shows nothing yet, or no more, must not keep it open. */
export function answerQuitRequests(): void {
  // nothing can go on any more: the engine has ended for it
  tessaryApi.messages.on('app-restarting', () => {
    quitQuestion.ask = undefined
    quitQuestion.askUnsaved = undefined
  })
  tessaryApi.messages.on('confirm-app-quit', (_, how) =>
    quitQuestion.ask ? quitQuestion.ask(how) : void confirmQuit(how),
  )
}

export async function confirmQuit(how?: 'reload'): Promise<void> {
  if ((await secureWork()) || !quitQuestion.askUnsaved) tessaryApi.messages.send('confirm-app-quit', how)
  else quitQuestion.askUnsaved(how)
}
