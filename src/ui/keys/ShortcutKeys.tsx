/*
 * Writes shortcuts as a phrase in the user's language. The shortcuts are split into combinations,
 * each combination becomes a span that does not wrap, and the locale's list format joins the
 * spans.
 */
import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp, MousePointerClick } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useIntl } from 'react-intl'
import { buildShortcutCombos, type KeyPart } from './keyParts.ts'
import { ShortcutKeyHint } from './ShortcutKeyHint.tsx'
import type { ShortcutRecord } from './shortcuts.ts'

interface ShortcutKeysProps {
  shortcuts: readonly ShortcutRecord[]
  style?: CSSProperties
  keyClassName?: string
}

/** Key combinations inside a sentence: "← and →". */
export function ShortcutKeys({ shortcuts, style, keyClassName }: ShortcutKeysProps) {
  const { formatList } = useIntl()
  // The React keys are made from the values, so the combinations in one list must differ from each
  // other.
  return formatList(
    buildShortcutCombos(shortcuts).map(combo => (
      <span key={combo.map(({ value }) => value).join('+')} style={style} className="whitespace-nowrap">
        {combo.map(part => (
          <Part key={part.type + part.value} part={part} className={keyClassName} />
        ))}
      </span>
    )),
  )
}

const arrows = { '←': ArrowLeft, '→': ArrowRight, '↑': ArrowUp, '↓': ArrowDown }

/**
 * Delimiters are returned as plain text between the caps, and a click is an icon without a cap.
 */
function Part({ part, className }: { part: KeyPart; className?: string }) {
  if (part.type === 'modifier-delimiter' || part.type === 'range-divider') return part.value
  if (part.type === 'click')
    return <MousePointerClick size={15} strokeWidth={1.5} role="img" aria-label={part.value} className="inline" />
  // Undefined for a key that is no arrow. The hint then gets no drawing and shows the text
  // instead, so "←" becomes an icon while "A" stays a letter.
  const Arrow = arrows[part.value as keyof typeof arrows]
  return (
    <ShortcutKeyHint shortcut={part.value} className={className}>
      {Arrow && <Arrow size={15} strokeWidth={1.5} aria-label={part.value} />}
    </ShortcutKeyHint>
  )
}
