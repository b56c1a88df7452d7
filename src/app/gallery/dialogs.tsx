/*
 * Exercises the modal system with one sample dialog registered under four request types. A button
 * asks for a type through showModal, the exported table names the component for that type, and the
 * dialog reports by toast how it was closed.
 */
import { useContext, useEffect, useRef, useState } from 'react'
import { Button } from '../../ui/buttons/Button.tsx'
import { Select } from '../../ui/menus/Select.tsx'
import { ModalCloseReasonContext } from '../../ui/modal/ModalHost.tsx'
import { ModalHeader } from '../../ui/modal/ModalShell.tsx'
import type { Dialogs, ModalRequest } from '../../ui/modal/requests.ts'
import { useHideModal, useShowModal } from '../../ui/modal/useModal.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { Sample } from './Sample.tsx'

/** A sample dialog, which also shows why it was closed. */
function Dialog() {
  // Read through current in the cleanup below, so a reason set just before closing is still seen.
  const closeReason = useContext(ModalCloseReasonContext)
  const hideModal = useHideModal()
  const showModal = useShowModal()
  const [stars, setStars] = useState<number>()
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Copied now because React has already cleared box.current by the time the cleanup runs on
    // unmount. Under StrictMode the cleanup also runs once extra in development; the element is
    // then still in the document, and the isConnected check keeps that run silent.
    const shown = box.current
    return () => {
      if (!shown?.isConnected) toast.info(`Closed: ${closeReason.current ?? 'by itself'}`)
    }
  }, [closeReason])
  return (
    <div ref={box} data-testid="dialog" className="w-96 bg-white dark:bg-kahu">
      <ModalHeader title="A dialog" />
      <div className="flex flex-col gap-6 p-8">
        <Select
          bordered
          label="Rating"
          testId="stars"
          placeholder="Rating"
          value={stars}
          onChange={setStars}
          options={[1, 2, 3, 4, 5].map(value => ({ type: 'item', value, label: '★'.repeat(value) }))}
        />
        <Button
          variant="secondary"
          onClick={() => {
            // The next dialog is requested before this one hides, so the sample covers a hide that
            // arrives after a newer request.
            showModal({ type: 'confirmation', options: { title: 'Another' } })
            hideModal() // as after a long operation
          }}
        >
          Another
        </Button>
        <Tooltip text="Closes the dialog">
          <Button onClick={hideModal}>Done</Button>
        </Tooltip>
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

const requests: ModalRequest[] = [
  { type: 'preferences' },
  { type: 'rename-person', projectId: 'p', personId: 'a', currentName: 'Ann' },
  { type: 'update-ready' },
  { type: 'edit-opt-out-video' },
]

export function DialogsByType() {
  const showModal = useShowModal()
  // Says Told where the dialog itself says Closed, so both ways of learning the reason can be
  // compared.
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
