import type { ReactNode } from 'react'
import type { CommandId } from '../../commands/model/table.ts'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import { ContextMenuItem } from '../../ui/menus/ContextMenu.tsx'
import { MenuTickSlot } from '../../ui/menus/MenuParts.tsx'

interface ChoiceItemProps {
  isSelected?: boolean
  /** The command that does the same. */
  shortcut?: CommandId
  /** What it is, where its content is a drawing. */
  label?: string
  onClick: () => void
  children: ReactNode
}

/** One of several values, with a tick at the one that holds. */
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
