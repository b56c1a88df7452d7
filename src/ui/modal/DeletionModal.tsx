import { type ReactNode, useContext, useEffect, useState } from 'react'
import { Button } from '../buttons/Button.tsx'
import { Checkbox } from '../forms/Checkbox.tsx'
import { useEnterKey } from '../keys/useEnterKey.ts'
import { ModalCloseReasonContext } from './ModalHost.tsx'
import { ModalShell } from './ModalShell.tsx'

interface DeletionModalProps {
  testId: string
  title: ReactNode
  /** Says what is lost, and what is not. */
  children: ReactNode
  texts: { suppress: ReactNode; cancel: ReactNode; delete: ReactNode }
  /** Reads and stores whether to skip the question in future. It stays on only if the deletion is confirmed. */
  suppression: { get(): boolean; set(value: boolean): void }
  deleteTestId: string
  isDeleting: boolean
  onConfirm: () => void
  onCancel: () => void
}

/** Asks before something is deleted for good. The caller closes the dialog. */
export function DeletionModal({
  testId,
  title,
  children,
  texts,
  suppression,
  deleteTestId,
  isDeleting,
  onConfirm,
  onCancel,
}: DeletionModalProps) {
  const [isSuppressed, setSuppressed] = useState(suppression.get())
  const suppress = (value: boolean) => {
    suppression.set(value)
    setSuppressed(value)
  }
  const confirm = () => {
    if (!isDeleting) onConfirm()
  }
  useEnterKey(confirm)

  const closeReason = useContext(ModalCloseReasonContext)
  useEffect(() => () => void (closeReason.current && suppression.set(false)), [closeReason, suppression]) // like "Cancel"

  return (
    <ModalShell
      testId={testId}
      title={title}
      footerStart={
        <Checkbox isSelected={isSuppressed} onChange={suppress}>
          {texts.suppress}
        </Checkbox>
      }
      actions={
        <>
          <Button
            variant="secondary"
            minWidth="8rem"
            data-closes-dialog
            onClick={() => {
              suppress(false)
              onCancel()
            }}
          >
            {texts.cancel}
          </Button>
          <Button variant="danger" minWidth="8rem" data-testid={deleteTestId} loading={isDeleting} onClick={confirm}>
            {texts.delete}
          </Button>
        </>
      }
    >
      {children}
    </ModalShell>
  )
}
