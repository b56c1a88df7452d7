/*
 * Turns the state of a select field into the class list of its button. Size, theme, border and
 * disabled state each add their part, and `borderColour` is asked only if there is a border.
 */
import { cn } from '../cn.ts'

interface TriggerLook {
  theme?: 'light' | 'dark'
  hasValue?: boolean
  bordered?: boolean
  open?: boolean
  disabled?: boolean
  size?: 'small' | 'default'
}

/** Returns the classes of a select field's button. */
export function selectTriggerStyle(look: TriggerLook): string {
  const { theme = 'light', hasValue, bordered, open, disabled, size = 'default' } = look
  // The dark theme looks the same on any page, so its colours need no `dark:` variants. The light
  // theme follows the page and has them.
  return cn(
    'flex w-full grow items-center gap-2 overflow-clip py-[10px] transition-all duration-100',
    size === 'small' ? 'text-12' : 'text-14',
    theme === 'dark'
      ? ['bg-stealthBomber', hasValue ? 'text-arcticFox' : 'text-robotFriend']
      : [
          'text-gumboot hover:text-stealthBomber dark:hover:text-arcticFox',
          hasValue ? 'dark:text-arcticFox' : 'dark:text-robotFriend',
        ],
    bordered && ['rounded-sm border px-3', borderColour(theme, open)],
    disabled && 'pointer-events-none opacity-30',
  )
}

/**
 * An open field keeps the colour that a closed one has under the pointer. In the dark theme, for
 * example, both are `border-robotFriend`.
 */
function borderColour(theme: 'light' | 'dark', open?: boolean): string {
  if (theme === 'dark') return open ? 'border-robotFriend' : 'border-shadyLady hover:border-robotFriend'
  return open
    ? 'border-stealthBomber dark:border-robotFriend'
    : 'border-cinderBlock hover:border-stealthBomber dark:border-tyranus dark:hover:border-robotFriend'
}
