import type { ComponentProps, MouseEvent, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { ContextMenu } from '../menus/ContextMenu.tsx'

interface GridBoxProps extends Omit<ComponentProps<'div'>, 'onClick' | 'contextMenu'> {
  /** Also for the secondary button, before its menu opens. */
  onClick?: (event: MouseEvent) => void
  isSelected?: boolean
  testId?: string
  contextMenu?: ReactNode
}

/** One box of the home pages: a project or a style. */
export function GridBox({ onClick, isSelected, testId, contextMenu, className, ...props }: GridBoxProps) {
  return (
    <ContextMenu themed content={contextMenu}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the home page moves through its boxes with the keyboard */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: see above */}
      <div
        {...props}
        data-testid={testId}
        onClick={onClick}
        onContextMenu={onClick}
        className={cn(
          'relative overflow-hidden rounded-sm border bg-white transition-border dark:bg-kahu',
          isSelected
            ? 'border-stealthBomber dark:border-arcticFox'
            : 'border-cinderBlock hover:border-robotFriend dark:border-white/10 dark:hover:border-tyranus',
          className,
        )}
      />
    </ContextMenu>
  )
}
