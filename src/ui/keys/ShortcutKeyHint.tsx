/*
 * Draws a small key cap that fits into a line of text. Its content is the given drawing or else
 * the text of the shortcut.
 */
import type { CSSProperties, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { KeyGlyph } from './KeyGlyph.tsx'
import type { ShortcutRecord } from './shortcuts.ts'

interface ShortcutKeyHintProps {
  /**
   * A string is shown as it is; a record shows its combined key string. Only null or undefined
   * children fall back to this text.
   */
  shortcut?: ShortcutRecord | string
  /** A drawing that replaces the text. */
  children?: ReactNode
  style?: CSSProperties
  className?: string
}

/** A light key cap inside a sentence of the guidance. */
export function ShortcutKeyHint({ shortcut = '', children, style, className }: ShortcutKeyHintProps) {
  return (
    <kbd
      style={style}
      className={cn(
        'relative -top-px mx-[3px] inline-flex align-middle h-5 min-w-5 items-center justify-center rounded-3 bg-arcticFox px-1',
        'font-bold font-sans text-12 text-stealthBomber leading-none dark:bg-puweto dark:text-golbat',
        className,
      )}
    >
      {children ?? <KeyGlyph text={typeof shortcut === 'string' ? shortcut : shortcut.comboString} />}
    </kbd>
  )
}
