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
  <ToolbarButton data-testid={testId} label={text} tooltipText={text} orientation="below" onClick={onClick}>
    {icon}
  </ToolbarButton>
)
