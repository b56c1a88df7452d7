import type { ReactNode } from 'react'
import { ToolbarButton } from '../buttons/ToolbarButton.tsx'

interface HomeToolbarActionProps {
  testId: string
  text: string
  icon: ReactNode
  onClick: () => void
}

/** Something that can be done with what is selected on a home page. */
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

/** Keys go on with what was selected: once a question is refused, Enter on the button would ask it again, and then agree. */
function goToCard(): void {
  document.querySelector<HTMLElement>('[role=listitem][aria-current=true]')?.focus({ preventScroll: true })
}
