import type { Platform } from '../locales/resolveMessages.ts'
import type { Translate } from '../locales/useTranslation.ts'

/** Splits "CmdOrCtrl+Shift+Up" into its modifiers and its key. */
export function parseShortcut(shortcut: string): { key: string | undefined; modifiers: string[] } {
  const tokens = shortcut.split('+').flatMap(token => token.trim() || [])
  return { key: tokens.at(-1), modifiers: tokens.slice(0, -1) }
}

/** A key combination as the photographer reads it. */
export interface ShortcutRecord {
  key: string
  modifiers: readonly string[]
  /** The modifiers, then the key. */
  combo: readonly string[]
  /** The text between the keys: nothing on macOS, "+" on Windows. */
  comboDelimiter: string
  comboString: string
  /** Whether it ends with a mouse click instead of a key. */
  isClick?: boolean
}

export function formatShortcutForDisplay(
  shortcut: string,
  t: Translate | undefined,
  platform: Platform,
): ShortcutRecord {
  const { key = '', modifiers: tokens } = parseShortcut(shortcut)
  const label = shortcutKeyLabel(key, t)
  const modifiers = tokens
    .flatMap(token => modifierGlyphs[token]?.[platform === 'macOS' ? 0 : 1] || [])
    .sort((a, b) => inOrder.indexOf(a) - inOrder.indexOf(b))
    .map(glyph => (t && glyph in modifierMessageIds ? t(modifierMessageIds[glyph as 'Ctrl']) : glyph))
  const combo = [...modifiers, label]
  const comboDelimiter = platform === 'macOS' ? '' : '+'
  return { key: label, modifiers, combo, comboDelimiter, comboString: combo.join(comboDelimiter) }
}

export function shortcutKeyLabel(key: string, t?: Translate): string {
  const messageId = shortcutKeyMessageIds[key as keyof typeof shortcutKeyMessageIds]
  if (t && messageId) return t(messageId)
  return shortcutKeySymbols[key] ?? (key === 'ß' ? key : key.replace('num', '').toLocaleUpperCase())
}

const shortcutKeyMessageIds = {
  Click: 'shortcuts.key.click',
  Space: 'shortcuts.key.space',
  Delete: 'shortcuts.key.delete',
  PageUp: 'shortcuts.key.pageUp',
  PageDown: 'shortcuts.key.pageDown',
} as const

const shortcutKeySymbols: Record<string, string> = {
  Left: '←',
  Right: '→',
  Up: '↑',
  Down: '↓',
  Enter: '↵',
  Escape: 'esc',
  Delete: 'Del',
  Backspace: '⌫',
  Tab: '⇥',
  Space: 'Space',
  PageUp: 'PgUp',
  PageDown: 'PgDn',
  numadd: '+',
  numsub: '-',
  numdiv: '/',
  nummult: '*',
  numdec: '.',
}

/** Names of modifiers that Windows keyboards print differently in each language. */
const modifierMessageIds = { Ctrl: 'shortcuts.key.ctrl', Shift: 'shortcuts.key.shift' } as const
/** The order in which the menus of both systems write modifiers. */
const inOrder = ['Ctrl', '⌃', 'Alt', '⌥', 'AltGr', 'Shift', 'shift', '⌘']

/** The signs of modifiers on macOS, and on Windows. */
const modifierGlyphs: Record<string, readonly [string, string]> = {
  CmdOrCtrl: ['⌘', 'Ctrl'],
  CommandOrControl: ['⌘', 'Ctrl'],
  CmdOrAlt: ['⌘', 'Alt'],
  Command: ['⌘', '⌘'],
  Cmd: ['⌘', '⌘'],
  CmdOrShift: ['⌘', 'Shift'],
  Control: ['⌃', 'Ctrl'],
  Ctrl: ['⌃', 'Ctrl'],
  Option: ['⌥', 'Alt'],
  OptionOrAlt: ['⌥', 'Alt'],
  Alt: ['⌥', 'Alt'],
  CtrlOrAlt: ['⌃', 'Alt'],
  VoidOrCtrl: ['', 'Ctrl'],
  AltGr: ['AltGr', 'AltGr'],
  Shift: ['shift', 'Shift'],
  Super: ['Super', 'Super'],
  Meta: ['Meta', 'Meta'],
}
