import { cn } from '../cn.ts'

/** A line below an active toolbar button, which joins it to the view that it has chosen. */
export const ActiveToolbarUnderline = ({ disabled }: { disabled?: boolean }) => (
  <span
    className={cn(
      'absolute inset-x-0 -bottom-[9px] h-[2px]',
      disabled ? 'bg-cinderBlock dark:bg-gumboot' : 'bg-gumboot dark:bg-arcticFox',
    )}
  />
)
