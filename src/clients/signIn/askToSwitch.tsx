import { appStore } from '../../core/store.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { showModal } from '../../ui/modal/state.ts'

/**
 * Asks the user whether to switch to another account, because any web page can offer a link that signs in. The current
 * user stays signed in unless the answer is to switch.
 */
export function askToSwitch(email: string): Promise<boolean> {
  return new Promise(answer => {
    const options = {
      title: <Message id="auth.otherAccount.title" />,
      description: <Message id="auth.otherAccount.description" values={{ email }} />,
      confirmText: <Message id="auth.otherAccount.stay" />,
      cancelText: <Message id="auth.otherAccount.switch" />,
      onConfirm: () => answer(false),
      onCancel: () => answer(true),
      onClose: () => answer(false),
    }
    appStore.dispatch(showModal({ type: 'confirmation', options }))
  })
}
