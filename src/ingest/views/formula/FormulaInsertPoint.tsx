import type { ReactNode } from 'react'
import { cn } from '../../../ui/cn.ts'
import { ClickContextMenu } from '../../../ui/menus/ContextMenu.tsx'

/** The class for all menus of the formula's blocks. */
export const formulaMenuClass = 'filename-formula-context !w-36'

interface FormulaInsertPointProps {
  isDragging: boolean
  /** Whether this is the last gap, which extends beyond the end of the row. */
  last?: boolean
  menu: ReactNode
}

/** The gap between two chips, where a block can be added. */
export function FormulaInsertPoint({ isDragging, last, menu }: FormulaInsertPointProps) {
  return (
    <ClickContextMenu
      themed
      content={menu}
      contentClassName={formulaMenuClass}
      triggerClassName={cn(
        'insert-new-block group relative z-10 -mx-1 flex h-full items-stretch justify-center px-1',
        last && '-mr-10 justify-start pr-10',
      )}
    >
      <span
        className={cn(
          'relative mx-[2px] flex w-[2px] items-center bg-stealthBomber opacity-0 dark:bg-arcticFox',
          !isDragging && 'group-hover:opacity-100 group-focus-visible:opacity-100',
        )}
      >
        <span className="-ml-2 flex size-[18px] shrink-0 items-center justify-center rounded-full bg-shadyLady font-bold text-white">
          +
        </span>
      </span>
    </ClickContextMenu>
  )
}
