/*
 * Derives the keys in force from the table's defaults and the user's overrides, and recognises
 * from them which preset layout is active. The layout is not stored: it is worked out from the
 * keys, so it cannot disagree with them. createSelector keeps each result until its input changes.
 */
import { createSelector } from '@reduxjs/toolkit'
import { platform } from '../core/platform.ts'
import {
  arrowControlShortcutSchemes,
  matchesScheme,
  ratingControlShortcutSchemes,
} from '../preferences/model/keySchemes.ts'
import { ArrowControlSetting, RatingControlType, type ShortcutOverrides } from '../preferences/model/preferences.ts'
import { selectKeyboardShortcutOverrides } from '../preferences/select.ts'
import { groupShortcuts } from './keyboard.ts'
import { defaultCombo, defaultKeyboardShortcuts, type ShortcutDefinition } from './model/table.ts'

/**
 * Computed once on loading, as the platform does not change while the app runs.
 */
export const defaultShortcutCombos: ShortcutOverrides = Object.fromEntries(
  Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts).map(([id, row]) => [id, defaultCombo(row, platform)]),
)

/**
 * The overrides are spread last, so they win over the defaults.
 */
export const selectEffectiveShortcuts = createSelector(
  [selectKeyboardShortcutOverrides],
  (overrides): ShortcutOverrides => ({ ...defaultShortcutCombos, ...overrides }),
)

/** Returns the same keys, grouped for the page's key handler. */
export const selectGroupedShortcuts = createSelector([selectKeyboardShortcutOverrides], overrides =>
  groupShortcuts(platform, overrides),
)

export const selectArrowControlSetting = createSelector([selectEffectiveShortcuts], shortcuts => {
  const { imageLeftRightFaceUpDown, imageUpDownFaceLeftRight, userCustom } = ArrowControlSetting
  const layouts = [imageLeftRightFaceUpDown, imageUpDownFaceLeftRight] as const
  // With 'next-face' set to 'N' neither layout matches, and the result is userCustom.
  return layouts.find(layout => matchesScheme(shortcuts, arrowControlShortcutSchemes[layout])) ?? userCustom
})

export const selectRatingControlType = createSelector([selectEffectiveShortcuts], shortcuts => {
  const { standard, photoMechanic, userCustom } = RatingControlType
  const layouts = [standard, photoMechanic] as const
  // Compares only the keys of the rating schemes, so a changed arrow key leaves this result alone.
  return layouts.find(layout => matchesScheme(shortcuts, ratingControlShortcutSchemes[layout])) ?? userCustom
})
