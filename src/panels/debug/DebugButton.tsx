/*
 * Renders the button of the debug panels; callers can override its type, and their classes are
 * merged after the built-in ones.
 */
import type { ComponentProps } from 'react'
import { cn } from '../../ui/cn.ts'

export const DebugButton = ({
  isPrimary,
  className,
  ...button
}: ComponentProps<'button'> & { isPrimary?: boolean }) => (
  <button
    type="button"
    {...button}
    className={cn(
      'rounded-3 px-2 py-1 disabled:cursor-not-allowed disabled:opacity-40',
      isPrimary ? 'bg-pukeko text-white' : 'bg-gumboot text-arcticFox hover:bg-shadyLady',
      className,
    )}
  />
)
