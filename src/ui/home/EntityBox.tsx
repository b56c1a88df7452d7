import type { ComponentProps, KeyboardEvent, MouseEvent, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { ContextMenu } from '../menus/ContextMenu.tsx'

/** A click with either mouse button, or a press of the space bar. */
export type BoxPress = MouseEvent | KeyboardEvent

interface EntityBoxProps extends Omit<ComponentProps<'div'>, 'onClick' | 'contextMenu'> {
  /** Also called for the secondary button, before its menu opens. */
  onClick?: (event: BoxPress) => void
  /** Called for a double click or Enter. */
  onOpen?: () => void
  isSelected?: boolean
  testId?: string
  contextMenu?: ReactNode
  contextMenuClassName?: string
  noBorder?: boolean
  noHoverBorder?: boolean
}

/** One box of the home pages: a project or an AI preset. */
export function EntityBox({
  onClick,
  onOpen,
  isSelected,
  testId,
  contextMenu,
  contextMenuClassName,
  noBorder,
  noHoverBorder,
  className,
  ...props
}: EntityBoxProps) {
  const press = (event: KeyboardEvent) => {
    const action = event.key === ' ' ? onClick : event.key === 'Enter' ? onOpen : undefined
    if (!action || event.target !== event.currentTarget) return
    event.preventDefault() // otherwise the space bar would scroll the page
    action(event)
  }
  return (
    <ContextMenu themed content={contextMenu} contentClassName={contextMenuClassName} triggerClassName="h-full">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its role comes from the list that it stands in */}
      <div
        tabIndex={onClick && 0}
        onKeyDown={press}
        onDoubleClick={onOpen}
        {...props}
        aria-current={isSelected}
        data-testid={testId}
        onClick={onClick}
        onContextMenu={onClick}
        className={cn(
          'group relative h-full select-none overflow-hidden rounded-sm bg-white transition-border dark:bg-kahu',
          !noBorder && 'border',
          isSelected
            ? 'border-stealthBomber ring-1 ring-stealthBomber dark:border-arcticFox dark:ring-arcticFox'
            : 'border-cinderBlock dark:border-white/10',
          !isSelected && !noHoverBorder && 'hover:border-robotFriend dark:hover:border-tyranus',
          className,
        )}
      />
    </ContextMenu>
  )
}
