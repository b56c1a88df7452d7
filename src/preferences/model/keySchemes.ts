import type { AcceleratorString } from '../../ui/keys/accelerators.ts'
import { ArrowControlSetting, RatingControlType, type ShortcutOverrides } from './preferences.ts'

/** Of each pair the column named first is laid over the defaults; the other equals them. */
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

export type KeyScheme = Readonly<Record<string, AcceleratorString>>

/** The user's keys after choosing the layout that differs from the defaults. */
export const layScheme = (overrides: ShortcutOverrides, scheme: KeyScheme): ShortcutOverrides => ({
  ...overrides,
  ...scheme,
})

/** The user's keys after going back to the default layout: keys that they had set for these commands go too. */
export const dropScheme = (overrides: ShortcutOverrides, scheme: KeyScheme): ShortcutOverrides =>
  Object.fromEntries(Object.entries(overrides).filter(([id]) => !(id in scheme)))

export const matchesScheme = (shortcuts: ShortcutOverrides, scheme: KeyScheme): boolean =>
  Object.entries(scheme).every(([id, combo]) => shortcuts[id] === combo)
