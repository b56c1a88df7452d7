import { parseShortcut } from './shortcuts.ts'

/** Names of keys joined by "+", with the main key last: "CmdOrCtrl+Shift+A". One text serves all platforms. */
export type AcceleratorString = string
export type Platform = 'macOS' | 'windows'
type EventModifier = 'cmd' | 'ctrl' | 'alt' | 'shift'
/** A combination as the window's key events report it. */
export interface KeyCombination {
  key: string | undefined
  modifiers: EventModifier[]
}

/** Writes a combination as the application menu needs it. */
export function toPlatformAccelerator(accelerator: AcceleratorString, platform: Platform): string {
  const mac = platform === 'macOS'
  return accelerator
    .replace('Command', 'Cmd')
    .replace('Control', 'Ctrl')
    .replace('CmdOrShift', mac ? 'Cmd' : 'Shift')
    .replace('CmdOrAlt', mac ? 'Cmd' : 'Alt')
    .replace('OptionOrAlt', mac ? 'Option' : 'Alt')
    .replace('CtrlOrAlt', mac ? 'Ctrl' : 'Alt')
    .replace(mac ? /VoidOrCtrl\s*\+?\s*/ : 'VoidOrCtrl', mac ? '' : 'Ctrl')
}

export function parseAccelerator(accelerator: AcceleratorString, platform: Platform): KeyCombination {
  const { key, modifiers } = parseShortcut(accelerator)
  return {
    key: acceleratorKeyToEventKey(key),
    modifiers: modifiers.map(token => eventModifier(token, platform)).filter(modifier => modifier !== ''),
  }
}

/** Whether two combinations are pressed with the same keys, in whatever order their modifiers are written. */
export function areSameKeys(a: AcceleratorString, b: AcceleratorString, platform: Platform): boolean {
  const [one, other] = [a, b].map(accelerator => {
    const { key, modifiers } = parseAccelerator(accelerator, platform)
    return [...modifiers.toSorted(), key].join('+')
  })
  return one === other
}

/**
 * Whether a combination has no modifier but Shift. Such keys write, move, delete or leave something wherever the user
 * is. Function keys don't count: they only run commands.
 */
export function isTyped(accelerator: AcceleratorString, platform: Platform): boolean {
  const { key = '', modifiers } = parseAccelerator(accelerator, platform)
  return !/^f\d+$/.test(key) && modifiers.every(modifier => modifier === 'shift')
}

const eventKeys: Record<string, string> = {
  Left: 'arrowleft',
  Right: 'arrowright',
  Up: 'arrowup',
  Down: 'arrowdown',
  Space: ' ',
  numsub: '-',
  numadd: '+',
  numdiv: '/',
  numdec: '.',
  nummult: '*',
}

/** Converts a key's name to that of key events. Digits of the keypad and of the main keys are the same here. */
export function acceleratorKeyToEventKey<Key extends string | undefined>(key: Key): Key | string {
  return key === undefined ? key : (eventKeys[key] ?? key.toLowerCase().replace('num', ''))
}

/** Converts a pressed key to its name in combinations, where "+" only joins keys. */
export const toAcceleratorKey = (key: string): string => (key === '+' ? 'numadd' : key)

function eventModifier(token: string, platform: Platform): EventModifier | '' {
  const [mac, windows] = token
    .replace('Command', 'Cmd')
    .replace('Control', 'Ctrl')
    .replace('Void', '')
    .replace('Option', 'Alt')
    .toLowerCase()
    .split('or')
  return (platform === 'macOS' || windows === undefined ? mac : windows) as EventModifier | ''
}
