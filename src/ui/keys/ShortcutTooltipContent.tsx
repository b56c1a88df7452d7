/*
 * Looks up a command's shortcut through the host and shows its keys as caps, with the delimiter
 * before each key but the first.
 */
import { Fragment } from 'react'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { KeyGlyph } from './KeyGlyph.tsx'

/** The key caps of a command, after a tooltip's text. */
export function ShortcutTooltipContent({ shortcut }: { shortcut: string }) {
  // Null when there is no shortcut to show; the tooltip then gets no caps.
  const label = useUiHost().useShortcut(shortcut)
  return label?.combo.map((key, index) => (
    <Fragment key={key}>
      {index > 0 && label.comboDelimiter}
      <TooltipKeyCap shortcutKey={key} index={index} />
    </Fragment>
  ))
}

/**
 * The first cap has a wider margin, which separates it from the tooltip's text.
 */
export function TooltipKeyCap({ shortcutKey, index }: { shortcutKey: string; index: number }) {
  return (
    <kbd
      className={cn(
        'inline-flex h-[21px] min-w-[21px] items-center justify-center rounded-3 bg-arcticFox/15 px-[6px] font-sans',
        index === 0 ? 'ml-2' : 'ml-[2px]',
      )}
    >
      <KeyGlyph text={shortcutKey} />
    </kbd>
  )
}
