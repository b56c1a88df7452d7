/*
 * Moves on to the next page by click or by Enter, using `onClick` in place of the default step
 * change when it is given. Both ways share one function, and the document-wide key is active only
 * while the button is enabled and no dialog is open.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { Button } from '../../ui/buttons/Button.tsx'
import { cn } from '../../ui/cn.ts'
import { isEditableElement } from '../../ui/keys/textFields.ts'
import { useDocumentKey } from '../../ui/keys/useDocumentKey.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { useOnboardingSteps } from './useOnboardingSteps.ts'

interface OnboardingNextButtonProps {
  disabled?: boolean
  className?: string
  onClick?: () => void
}

/**
 * The button for the next page. It also reacts to Enter, regardless of the focus. When it becomes enabled, it is
 * highlighted.
 */
export function OnboardingNextButton({ disabled = false, className, onClick }: OnboardingNextButtonProps) {
  const { next } = useOnboardingSteps()
  // Keeps the value of the first render, so a button that was enabled from the start is not
  // highlighted.
  const [wasDisabled] = useState(disabled)
  const hasDialog = !!useSelector(selectActiveModal)
  const press = onClick ?? next
  useDocumentKey(
    'Enter',
    event => {
      // A focused button or link handles Enter by itself. Reacting here too would act twice, for
      // example when this very button has the focus.
      const isElsewhere = event.target instanceof Element && event.target.closest('button, a, [role=menu]')
      if (event.repeat || isElsewhere || isEditableElement(event.target)) return
      event.preventDefault()
      press()
    },
    !disabled && !hasDialog,
  )
  return (
    <Button
      disabled={disabled}
      onClick={press}
      className={cn(
        'shrink-0',
        wasDisabled && !disabled && 'pulse-outline [--pulse-delay:3s] [--pulse-duration:1.5s]',
        className,
      )}
    >
      <Message id="onboarding.nextButton" />
    </Button>
  )
}
