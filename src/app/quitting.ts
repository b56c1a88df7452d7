import { secureWork } from './leaving.ts'

/** Set while there is a view that can ask the photographer. */
export const quitQuestion: { ask?: () => void } = {}

/** The main process asks before the window goes. A page that shows nothing yet, or no more, must not keep it open. */
export function answerQuitRequests(): void {
  // nothing can go on any more: the engine has ended for it
  tessaryApi.messages.on('app-restarting', () => {
    quitQuestion.ask = undefined
  })
  tessaryApi.messages.on('confirm-app-quit', () => (quitQuestion.ask ? quitQuestion.ask() : void confirmQuit()))
}

export async function confirmQuit(): Promise<void> {
  await secureWork()
  tessaryApi.messages.send('confirm-app-quit')
}
