/*
 * Shows a form with a single name field and hands the trimmed name to `onSubmit`. The draft and
 * the complaint about an empty name are kept here, while the saving state and the reason for a
 * refusal come from the caller.
 */
import { type ReactNode, useState } from 'react'
import { Button } from '../buttons/Button.tsx'
import { TextInput } from '../forms/TextInput.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import { ModalShell } from './ModalShell.tsx'

interface ChangeNameModalProps {
  heading: ReactNode
  placeholder?: string
  testId?: string
  initialName: string
  isSaving?: boolean
  /** The reason why the name was refused. */
  failure?: string
  onSubmit: (name: string) => void
  onCancel: () => void
}

/** Asks for a new name. The caller closes the dialog. */
export function ChangeNameModal({
  heading,
  placeholder,
  testId = 'change-name-modal',
  initialName,
  isSaving,
  failure,
  onSubmit,
  onCancel,
}: ChangeNameModalProps) {
  const { t } = useTranslation()
  // `initialName` is read only when the dialog mounts. A later change of it does not overwrite
  // what has been typed.
  const [name, setName] = useState(initialName)
  // Changes only on submitting, so the complaint stays while the user types. It takes precedence
  // over `failure`.
  const [isRefused, setRefused] = useState(false)

  // Serves both the button, which lies outside the form, and the Enter key in the field. Enter
  // does not pass through the button's loading state, hence the check of `isSaving`. "  Ann " is
  // submitted as "Ann"; three spaces become empty and are refused.
  function submit() {
    const given = name.trim()
    setRefused(!given)
    if (given && !isSaving) onSubmit(given)
  }

  return (
    <ModalShell
      testId={testId}
      title={heading}
      actions={
        <>
          <Button variant="secondary" minWidth="10rem" onClick={onCancel}>
            {t('shared.changeNameModal.cancel')}
          </Button>
          <Button minWidth="10rem" data-testid="submit-change-name" loading={isSaving} onClick={submit}>
            {t('shared.changeNameModal.submit')}
          </Button>
        </>
      }
    >
      <form
        noValidate
        onSubmit={event => {
          // Without this, the browser would submit the form itself and load a page.
          event.preventDefault()
          submit()
        }}
      >
        <TextInput
          testId="change-name"
          type="text"
          name="name"
          autoFocus
          ref={selectText}
          placeholder={placeholder ?? t('shared.changeNameModal.namePlaceholder')}
          value={name}
          onChange={event => setName(event.target.value)}
          error={isRefused ? t('shared.changeNameModal.formError.nameRequired') : failure}
        />
      </form>
    </ModalShell>
  )
}

/** Only when the dialog opens. Afterwards, a click places the cursor. */
const selectText = (field: HTMLInputElement | null) => field?.select()
