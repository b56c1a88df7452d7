import type { ReactNode } from 'react'
import { ToolbarButton } from '../buttons/ToolbarButton.tsx'

interface HomeToolbarActionProps {
  testId: string
  text: string
  icon: ReactNode
  onClick: () => void
}

/** An action for the selected items of a home page. */
export const HomeToolbarAction = ({ testId, text, icon, onClick }: HomeToolbarActionProps) => (
  <ToolbarButton
    data-testid={testId}
    label={text}
    tooltipText={text}
    orientation="below"
    onClick={() => {
      goToCard()
      onClick()
    }}
  >
    {icon}
  </ToolbarButton>
)

/**
 * Gives the keyboard back to the selected card. Otherwise, after the question is refused, Enter on the button would ask
 * it again and then agree.
 */
function goToCard(): void {
  document.querySelector<HTMLElement>('[role=listitem][aria-current=true]')?.focus({ preventScroll: true })
}
