/*
 * Turns the shortcuts of a command into a flat list of typed parts and draws each by its type.
 * Keys, ranges and modifiers become caps, dividers become plain signs, and a click becomes a mouse
 * icon.
 */
import { MousePointerClick } from 'lucide-react'
import { KeyCap } from './KeyCap.tsx'
import { buildShortcutKeyParts, type KeyPart } from './keyParts.ts'
import { SmallKeyCap } from './SmallKeyCap.tsx'
import type { ShortcutRecord } from './shortcuts.ts'

interface ShortcutKeyCapsProps {
  shortcuts: readonly ShortcutRecord[]
  isEditableStyle?: boolean
  /** The class of the key caps. */
  className?: string
}

/** The key combinations of a command, in a list of commands. */
export function ShortcutKeyCaps({ shortcuts, ...look }: ShortcutKeyCapsProps) {
  const parts = buildShortcutKeyParts(shortcuts, { combineModifiers: true, combineKeyParts: true })
  return (
    <span className="inline-flex items-center gap-1">
      {parts.map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same key can occur twice
        <Part key={index} part={part} {...look} />
      ))}
    </span>
  )
}

/**
 * The editable style applies only to caps; dividers and the click look the same in both styles.
 */
function Part({ part, isEditableStyle, className }: Omit<ShortcutKeyCapsProps, 'shortcuts'> & { part: KeyPart }) {
  switch (part.type) {
    case 'key':
    case 'range':
    case 'modifier':
      // Passed as selected so that the cap is not dimmed. The class name is not used in this
      // style.
      if (isEditableStyle) return <KeyCap label={part.value} isSelected />
      return (
        <SmallKeyCap
          shortcutKey={part.value}
          className={part.type === 'modifier' ? `font-normal ${className ?? ''}` : className}
        />
      )
    case 'combo-divider':
      return <b>/</b>
    case 'range-divider':
      return '-'
    case 'click':
      return <MousePointerClick size={16} strokeWidth={1.5} role="img" aria-label={part.value} />
    // Modifiers and keys are set apart by the row's gap alone.
    case 'modifier-delimiter':
      return null
  }
}
