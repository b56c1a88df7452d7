/*
 * Draws one entry of a menu as a full-width button, with padding, text size and colours picked
 * from its flags. Its role of menuitem is what lets MenuPopup find it for the arrow keys and
 * typeahead. Other button attributes are spread after the fixed ones, so a caller can replace the
 * type or the role, for example with that of a radio item.
 */
import type { ComponentProps } from 'react'
import { cn } from '../cn.ts'

interface MenuItemButtonProps extends ComponentProps<'button'> {
  isActive?: boolean
  /** Replaces the padding at the sides. */
  paddingClassName?: string
  small?: boolean
  /**
   * Tightens the height to py-1 but leaves the text at text-14. Together with small it changes
   * nothing.
   */
  dense?: boolean
  testId?: string
  hasDarkBackground?: boolean
}

export function MenuItemButton({
  className,
  disabled,
  isActive,
  paddingClassName = 'px-4',
  small,
  dense,
  testId,
  hasDarkBackground,
  ...props
}: MenuItemButtonProps) {
  return (
    <button
      type="button"
      role="menuitem"
      data-testid={testId}
      disabled={disabled}
      {...props}
      className={cn(
        'relative flex w-full flex-col items-start text-left outline-none',
        paddingClassName,
        small ? 'text-10' : 'text-14',
        small || dense ? 'py-1' : 'py-2',
        disabled ? 'pointer-events-none text-shadyLady dark:text-tyranus' : enabledColours(hasDarkBackground),
        isActive && [
          'bg-caspar dark:bg-white/10',
          'before:absolute before:inset-y-0 before:left-0 before:w-1 before:bg-stealthBomber dark:before:bg-arcticFox',
        ],
        className,
      )}
    />
  )
}

function enabledColours(hasDarkBackground?: boolean): string {
  return cn(
    'hover:bg-stealthBomber hover:text-white focus-visible:bg-stealthBomber focus-visible:text-white',
    'dark:hover:bg-white/10 dark:focus-visible:bg-white/10',
    hasDarkBackground ? 'text-white' : 'text-gumboot dark:text-arcticFox',
  )
}
