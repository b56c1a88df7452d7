/*
 * Gives the panel buttons of the side navigation a common look: an open panel is marked by a bar
 * at the edge, and hovering over its button swaps the icon for a cross.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

interface SideNavButtonProps {
  isOpen: boolean
  /** The name of the panel that the button opens and closes. */
  name: string
  /** The command that does the same. */
  shortcut: string
  testId?: string
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

export function SideNavButton({ isOpen, name, shortcut, testId, disabled, onClick, children }: SideNavButtonProps) {
  // The label stays the bare name, while the tooltip puts the open or close wording before it. The
  // icon is made invisible and not removed, so it keeps its space, and the cross is positioned
  // absolutely over it without moving anything.
  const { t } = useTranslation()
  return (
    <ToolbarButton
      data-testid={testId}
      isActive={isOpen}
      disabled={disabled}
      label={name}
      tooltipText={`${t(isOpen ? 'sidenav.close' : 'sidenav.open')} ${name}`}
      tooltipShortcut={shortcut}
      tooltipWhenDisabled
      onClick={onClick}
      className="group size-[36px]"
    >
      <span className={isOpen ? 'group-hover:invisible' : undefined}>{children}</span>
      {isOpen && (
        <>
          <X size={16} aria-hidden className="invisible absolute group-hover:visible" />
          <span className="absolute inset-y-0 -right-1 w-[2px] bg-gumboot dark:bg-arcticFox" />
        </>
      )}
    </ToolbarButton>
  )
}

export const SideNavDivider = () => (
  <div className="h-px w-[36px] shrink-0 self-center bg-cinderBlock dark:bg-white/10" />
)
