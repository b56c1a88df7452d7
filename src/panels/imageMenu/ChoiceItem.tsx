import type { ReactNode } from 'react'
import type { CommandId } from '../../commands/model/table.ts'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import { ContextMenuItem } from '../../ui/menus/ContextMenu.tsx'
import { MenuTickSlot } from '../../ui/menus/MenuParts.tsx'

interface ChoiceItemProps {
  isSelected?: boolean
  /** The command that does the same. */
  shortcut?: CommandId
  /** The name of the value, if `children` is only an image. */
  label?: string
  onClick: () => void
  children: ReactNode
}

/** A menu item for one of several values. The current value has a tick. */
export const ChoiceItem = ({ isSelected, shortcut, label, onClick, children }: ChoiceItemProps) => (
  <ContextMenuItem onClick={onClick}>
    <span className="flex w-full items-center gap-1">
      <MenuTickSlot isSelected={isSelected} />
      {children}
      {label && <span className="sr-only">{label}</span>}
      {shortcut && <MenuShortcutHint shortcut={shortcut} />}
    </span>
  </ContextMenuItem>
)
