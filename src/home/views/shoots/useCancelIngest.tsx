/*
 * Guards the deletion of an unfinished copy with a confirmation dialog. The dialog's callbacks
 * settle a promise that cancel waits for, and the request object is remembered so that the dialog
 * can be closed if the component goes away first.
 */
import { useEffect, useRef, useState } from 'react'
import { useStore } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import type { ModalRequest } from '../../../ui/modal/requests.ts'
import { selectActiveModal, showModal } from '../../../ui/modal/state.ts'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { deleteIngestion } from '../../ingestions.ts'

/** Returns a function that asks before it cancels a copy, and resolves to whether it was cancelled. */
export function useCancelIngest(projectId: string): { loading: boolean; cancel: () => Promise<boolean> } {
  const { dispatch, getState } = useStore<RootState>()
  const [loading, setLoading] = useState(false)
  const question = useRef<ModalRequest>(undefined)
  const hideModal = useHideModal()
  useEffect(
    () => () => {
      // Compared by identity, so a different modal that has opened since is left alone.
      const isAsking = question.current && selectActiveModal(getState()) === question.current
      if (isAsking) hideModal() // everything has been copied in the meantime
    },
    [getState, hideModal],
  )
  const ask = () =>
    new Promise<boolean>(resolve => {
      question.current = {
        type: 'confirmation',
        // Closing counts as a no. A promise settles once, so whichever callback comes first
        // decides and later ones change nothing.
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
      }
      dispatch(showModal(question.current))
    })
  return {
    loading,
    // A refusal returns false without ever setting loading. After a yes, loading covers just the
    // deletion, and its result is what the caller gets.
    async cancel() {
      if (!(await ask())) return false
      setLoading(true)
      const isDone = await deleteIngestion(projectId)
      setLoading(false)
      return isDone
    },
  }
}
