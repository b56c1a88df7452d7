/*
 * Shows a button for each type of modal request, and each opens the same simple dialog. Closing it
 * is reported along two paths: the dialog raises a "Closed" toast as it leaves the page, and the
 * onClose callback sent with the request raises a "Told" toast.
 */
import { useContext, useEffect, useRef } from 'react'
import { Button } from '../buttons/Button.tsx'
import { ModalCloseReasonContext } from '../modal/ModalHost.tsx'
import { ModalHeader } from '../modal/ModalShell.tsx'
import type { Dialogs, ModalRequest } from '../modal/requests.ts'
import { useHideModal, useShowModal } from '../modal/useModal.ts'
import { toast } from '../toasts/toast.ts'
import { Sample } from './Sample.tsx'

/** Stands in for the dialogs of the features; tells why it was closed. */
function Dialog() {
  const closeReason = useContext(ModalCloseReasonContext)
  const hideModal = useHideModal()
  const box = useRef<HTMLDivElement>(null)
  // The element is copied because React has cleared the ref by the time this cleanup runs on
  // unmounting. The cleanup can also run while the dialog stays, as when Strict Mode repeats
  // effects; the box is then still connected and no toast appears. A layout effect would clean up
  // before the removal and miss it.
  useEffect(() => {
    const shown = box.current
    return () => {
      if (!shown?.isConnected) toast.info(`Closed: ${closeReason.current ?? 'by itself'}`)
    }
  }, [closeReason])
  return (
    <div ref={box} data-testid="dialog" className="w-96 bg-white dark:bg-kahu">
      <ModalHeader title="A dialog" />
      <div className="flex justify-center p-8">
        <Button onClick={hideModal}>Done</Button>
      </div>
    </div>
  )
}

export const dialogs: Dialogs = {
  preferences: Dialog,
  'rename-person': Dialog,
  'update-ready': Dialog,
  'edit-opt-out-video': Dialog,
}

/**
 * Each request carries the fields that its type demands; the names and ids are samples.
 */
const requests: ModalRequest[] = [
  { type: 'preferences' },
  { type: 'rename-person', projectId: 'p', personId: 'a', currentName: 'Ann' },
  { type: 'update-ready' },
  { type: 'edit-opt-out-video' },
]

export function DialogsByType() {
  const showModal = useShowModal()
  const onClose = (reason: string) => toast.info(`Told: ${reason}`)
  return (
    <Sample name="ModalHost">
      {requests.map(request => (
        <Button key={request.type} compact variant="secondary" onClick={() => showModal({ ...request, onClose })}>
          {request.type}
        </Button>
      ))}
    </Sample>
  )
}
