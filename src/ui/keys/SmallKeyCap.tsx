import { cn } from '../cn.ts'
import { KeyGlyph } from './KeyGlyph.tsx'

/** A small key cap for a line of a list. */
export function SmallKeyCap({ shortcutKey, className }: { shortcutKey: string; className?: string }) {
  return (
    <kbd
      className={cn(
        'inline-flex h-5 min-w-5 items-center justify-center rounded-3 border border-cinderBlock px-1 font-bold font-sans',
        'text-11 text-gumboot dark:border-tyranus dark:text-arcticFox',
        className,
      )}
    >
      <KeyGlyph text={shortcutKey} />
    </kbd>
  )
}
