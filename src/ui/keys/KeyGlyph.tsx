import { cn } from '../cn.ts'

const systemGlyphs = ['⌘', 'shift', '↑', '↓', '←', '→']

/** The sign on a key. Some signs sit too low in the text font. */
export function KeyGlyph({ text }: { text: string }) {
  return (
    <span
      className={cn(
        'relative',
        systemGlyphs.includes(text) && '-top-[0.5px] font-[system-ui]',
        text === '/' && '-top-px',
        text === '⌘ Command' && 'pr-[5px] pl-1',
      )}
    >
      {text}
    </span>
  )
}
