import { useEffect, useRef, useState } from 'react'
import { Message } from '../../../ui/locales/Message.tsx'
import { useHideModal, useShowModal } from '../../../ui/modal/useModal.ts'
import { deleteIngestion } from '../../ingestions.ts'

/** Asks first. `cancel` gives whether the ingest was cancelled. */
export function useCancelIngest(projectId: string): { loading: boolean; cancel: () => Promise<boolean> } {
  const showModal = useShowModal()
  const [loading, setLoading] = useState(false)
  const isAsking = useRef(false)
  const hideModal = useHideModal()
  useEffect(() => () => void (isAsking.current && hideModal()), [hideModal]) // all has arrived meanwhile
  const ask = () => {
    isAsking.current = true
    return new Promise<boolean>(resolve =>
      showModal({
        type: 'confirmation',
        onClose: () => resolve(false),
        options: {
          title: <Message id="projects.cancelIngest.title" />,
          description: <Message id="projects.cancelIngest.description" />,
          confirmText: <Message id="projects.cancelIngest.confirmText" />,
          cancelText: <Message id="projects.cancelIngest.cancelText" />,
          type: 'warning',
          onConfirm: () => resolve(true),
          onCancel: () => resolve(false),
        },
      }),
    ).finally(() => {
      isAsking.current = false
    })
  }
  return {
    loading,
    async cancel() {
      if (!(await ask())) return false
      setLoading(true)
      const isDone = await deleteIngestion(projectId)
      setLoading(false)
      return isDone
    },
  }
}
