/*
 * Draws a menu entry as a full-width button that marks itself as current, both in its styling and
 * for assistive technology, and leaves it to the parent to decide which entry is active.
 */
import { cn } from '../../../ui/cn.ts'

/**
 * The type parameter lets the parent get its own item type back in the click handler, with fields
 * such as an id that this row does not use itself.
 */
interface PreferencesMenuRowProps<Item extends { name: string }> {
  menuItem: Item
  isActive: boolean
  testId?: string
  onClick: (menuItem: Item) => void
}

/** One entry in the menu of the preferences. */
export function PreferencesMenuRow<Item extends { name: string }>({
  menuItem,
  isActive,
  testId,
  onClick,
}: PreferencesMenuRowProps<Item>) {
  return (
    <button
      type="button"
      aria-current={isActive}
      data-testid={testId}
      onClick={() => onClick(menuItem)}
      className={cn(
        'relative flex h-11 w-full items-center border-b border-b-cinderBlock pl-6 text-left text-12',
        isActive
          ? [
              'border-r border-r-white bg-white font-bold text-stealthBomber',
              'before:absolute before:inset-y-0 before:left-0 before:w-[2px] before:bg-pukeko',
            ]
          : 'font-medium text-shadyLady hover:text-gumboot',
      )}
    >
      {menuItem.name}
    </button>
  )
}
