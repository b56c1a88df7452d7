import { type AcceleratorString, areSameKeys, type Platform } from '../../ui/keys/accelerators.ts'
import { ArrowControlSetting, RatingControlType, type ShortcutOverrides } from './preferences.ts'

/** Key layouts in pairs. The first layout of each pair overrides the default keys; the second one equals them. */
export const arrowControlShortcutSchemes = {
  [ArrowControlSetting.imageLeftRightFaceUpDown]: {
    'next-image': 'Right',
    'select-next-image': 'Shift+Right',
    'previous-image': 'Left',
    'select-previous-image': 'Shift+Left',
    'next-selected-image': 'OptionOrAlt+Right',
    'previous-selected-image': 'OptionOrAlt+Left',
    'next-image-loop-in-scene': 'CmdOrCtrl+Right',
    'previous-image-loop-in-scene': 'CmdOrCtrl+Left',
    'next-scene': 'Down',
    'previous-scene': 'Up',
    'next-face': 'Down',
    'previous-face': 'Up',
  },
  [ArrowControlSetting.imageUpDownFaceLeftRight]: {
    'next-image': 'Down',
    'select-next-image': 'Shift+Down',
    'previous-image': 'Up',
    'select-previous-image': 'Shift+Up',
    'next-selected-image': 'OptionOrAlt+Down',
    'previous-selected-image': 'OptionOrAlt+Up',
    'next-image-loop-in-scene': 'CmdOrCtrl+Down',
    'previous-image-loop-in-scene': 'CmdOrCtrl+Up',
    'next-scene': 'Right',
    'previous-scene': 'Left',
    'next-face': 'Right',
    'previous-face': 'Left',
  },
} as const

export const ratingControlShortcutSchemes = {
  [RatingControlType.photoMechanic]: {
    'rate-1-star': 'CtrlOrAlt+num1',
    'rate-2-star': 'CtrlOrAlt+num2',
    'rate-3-star': 'CtrlOrAlt+num3',
    'rate-4-star': 'CtrlOrAlt+num4',
    'rate-5-star': 'CtrlOrAlt+num5',
    'rate-red': 'VoidOrCtrl+num1',
    'rate-yellow': 'VoidOrCtrl+num2',
    'rate-green': 'VoidOrCtrl+num3',
    'rate-blue': 'VoidOrCtrl+num4',
    'rate-purple': 'VoidOrCtrl+num5',
  },
  [RatingControlType.standard]: {
    'rate-1-star': 'num1',
    'rate-2-star': 'num2',
    'rate-3-star': 'num3',
    'rate-4-star': 'num4',
    'rate-5-star': 'num5',
    'rate-red': 'num6',
    'rate-yellow': 'num7',
    'rate-green': 'num8',
    'rate-blue': 'num9',
    'rate-purple': 'P',
  },
} as const

/** Whether a command gets its keys from a choice of layout. */
export const isLayoutCommand = (id: string): boolean =>
  [arrowControlShortcutSchemes, ratingControlShortcutSchemes].some(schemes => id in Object.values(schemes)[0]!)

type KeyScheme = Readonly<Record<string, AcceleratorString>>

/**
 * Returns the user's keys after a layout was chosen; `usual` is the layout of the default keys. The layout replaces
 * keys that the user had set for its commands. If another command has one of its keys, that command gets the key that
 * the layout's command had before.
 */
export function chooseScheme(
  overrides: ShortcutOverrides,
  { scheme, usual }: { scheme: KeyScheme; usual: KeyScheme },
  platform: Platform,
): ShortcutOverrides {
  const keys: Record<string, AcceleratorString> = { ...usual, ...overrides }
  const others = Object.keys(overrides).filter(id => !(id in scheme))
  for (const [id, combo] of Object.entries(scheme)) {
    const taker = others.find(other => areSameKeys(keys[other]!, combo, platform))
    if (taker) keys[taker] = keys[id]!
    keys[id] = combo
  }
  const isOwn = ([id]: [string, string]) => scheme !== usual || !(id in scheme)
  return Object.fromEntries(Object.entries(keys).filter(isOwn))
}

export const matchesScheme = (shortcuts: ShortcutOverrides, scheme: KeyScheme): boolean =>
  Object.entries(scheme).every(([id, combo]) => shortcuts[id] === combo)
