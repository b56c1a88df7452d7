/*
 * Checks how the preferences reducer and its selectors treat key layouts, incomplete stored
 * records and settings from the cloud. Tests build a state with `after`, which runs actions
 * through the real reducer, and then compare the state or what the selectors read from it. No
 * store is involved, so the tests share nothing but constants.
 */
import { expect, test } from 'vitest'
import { ArrowControlSetting, type Preferences, RatingControlType } from '../preferences/model/preferences.ts'
import * as select from '../preferences/select.ts'
import { preferencesActions as actions, preferences } from '../preferences/state.ts'
import { selectArrowControlSetting, selectRatingControlType } from './select.ts'

type Action = Parameters<typeof preferences.reducer>[1]
const defaults = preferences.getInitialState()
/**
 * Applies the actions in order. `from` replaces whole top-level groups of the defaults: a partial
 * `import` would lose its other fields.
 */
const after = (from: Partial<Preferences>, ...list: Action[]) =>
  list.reduce(preferences.reducer, { ...defaults, ...from })
const { imageLeftRightFaceUpDown, imageUpDownFaceLeftRight } = ArrowControlSetting

test('choosing an arrow layout and going back leaves no trace, and other keys stay', () => {
  const own = { keyboardShortcuts: { undo: 'U', 'rate-red': 'R' } }
  const turned = after(own, actions.setArrowControlSetting(imageLeftRightFaceUpDown))
  // The user's two keys plus twelve that the layout sets.
  expect(Object.keys(turned.keyboardShortcuts)).toHaveLength(14)
  expect(selectArrowControlSetting({ preferences: turned })).toBe(imageLeftRightFaceUpDown)
  const back = preferences.reducer(turned, actions.setArrowControlSetting(imageUpDownFaceLeftRight))
  // The default layout is stored as the absence of its keys, not as a copy of them.
  expect(back.keyboardShortcuts).toEqual(own.keyboardShortcuts)
  expect(selectArrowControlSetting({ preferences: back })).toBe(imageUpDownFaceLeftRight)
})

// One changed key is enough to make its own group custom; the other group still reads as its
// default layout.
test.each([
  [{}, imageUpDownFaceLeftRight, 'standard'],
  [{ 'next-face': 'N' }, 'userCustom', 'standard'],
  [{ 'rate-red': 'R' }, imageUpDownFaceLeftRight, 'userCustom'],
])('with the keys %o the layouts read %s and %s', (keyboardShortcuts, arrows, ratings) => {
  const state = { preferences: after({ keyboardShortcuts }) }
  expect([selectArrowControlSetting(state), selectRatingControlType(state)]).toEqual([arrows, ratings])
})

test('going back to standard rating keys removes custom keys for these commands', () => {
  const own = { keyboardShortcuts: { undo: 'U', 'rate-red': 'R' } }
  expect(after(own, actions.setRatingControlType(RatingControlType.standard)).keyboardShortcuts).toEqual({ undo: 'U' })
})

test('a layout takes its keys back from other commands', () => {
  // 'rate-3-star' loses its entry and falls back to its default. 'tag-image' must then give up 3
  // and gets T, the key that became free.
  const own = { keyboardShortcuts: { 'tag-image': '3', 'rate-3-star': 'T' } }
  expect(after(own, actions.setRatingControlType(RatingControlType.standard)).keyboardShortcuts).toEqual({
    'tag-image': 'T',
  })
})

test('a keyboard file edited by hand cannot break the keys', () => {
  // Only 'rate-red' has a usable value: "default", a number and null are dropped. The file
  // replaces the earlier keys instead of joining them, so `a` goes too.
  const file = { 'next-image': 'default', 'rate-red': 'R', undo: 7, redo: null }
  expect(after({ keyboardShortcuts: { a: 'A' } }, actions.loadKeyboardPreferences(file)).keyboardShortcuts).toEqual({
    'rate-red': 'R',
  })
})

test('the offer to stack duplicates ends with the fifth refusal, for good', () => {
  const refuse = actions.recordDuplicateStackModalDismissal()
  expect(after({}, refuse, refuse, refuse, refuse).import.duplicateStackModalAutoSuppressed).toBe(false)
  // The reset clears the count but not the suppression, so the offer does not return.
  const ended = after({}, refuse, refuse, refuse, refuse, refuse, actions.resetDuplicateStackModalDismissals())
  expect(ended.import).toMatchObject({ duplicateStackModalDismissalCount: 0, duplicateStackModalAutoSuppressed: true })
})

/**
 * The keys are present with the value undefined, so that spreading them over the defaults removes
 * these groups.
 */
const gone = { loupeViewThumbnails: undefined, demoMode: undefined, firstPassPlus: undefined, autoRate: undefined }
test.each([
  [
    actions.setThumbnailDisplay({ showRatingsOnThumbnails: false }),
    { loupeViewThumbnails: { showRatingsOnThumbnails: false, thumbnailSize: 'medium' } },
  ],
  [actions.toggleDemoMode(), { demoMode: { enableDemoMode: true } }],
  [actions.setDemoProjectPath('/demo'), { demoMode: { enableDemoMode: false, demoProjectPath: '/demo' } }],
  [actions.toggleFirstPassPlusEnabled(), { firstPassPlus: { enabled: false } }],
  [actions.setFirstPassPlusStrengthPreset('strict'), { firstPassPlus: { enabled: true, strengthPresetId: 'strict' } }],
  [
    actions.setAutoRateMapping({ assessmentType: 'average', mapping: { type: 'clear' } }),
    { autoRate: { average: { type: 'clear' }, bestInScene: { type: 'none' } } },
  ],
])('a record without the group takes $type', (action, expected) => {
  // The reducer has to fill in the rest of a missing group, such as thumbnailSize 'medium', before
  // it applies the change.
  expect(after(gone, action)).toMatchObject(expected)
})

test('settings from the cloud change only what they contain', () => {
  const pulled = after({}, actions.applyCloudSettings({ optInImageDataCollection: true, renameFiles: true }))
  // renameFiles arrives at the top level but belongs in the `import` group, whose other fields
  // must survive.
  expect(pulled).toEqual({
    ...defaults,
    optInImageDataCollection: true,
    import: { ...defaults.import, renameFiles: true },
  })
})

/**
 * A width of 0 counts as missing too and reads as 28.
 */
const missing = {
  ...defaults,
  ...gone,
  closeUpsPanelWidth: 0,
  scenesViewSortOrder: undefined,
  theme: undefined,
  import: {},
}
test('preferences that an old record lacks get a default', () => {
  const state = { preferences: missing as Preferences }
  expect([
    select.selectThumbnailDisplay(state).showRatingsOnThumbnails,
    select.selectCloseUpsPanelWidth(state),
    select.selectScenesViewSortOrder(state),
    select.selectDefaultSortOrder(state),
    select.selectApplyTopPresetByDefault(state),
    select.selectFirstPassPlusEnabled(state),
    select.selectThemePreference(state),
  ]).toEqual([true, 28, 'chronological', 'sceneRank', true, true, 'system'])
})

test('null and empty values are kept where they have a meaning', () => {
  // Here null must not turn into the default true, nor an empty formula into a default one.
  const stored = { import: { ...defaults.import, applyTopPresetByDefault: null, filenameFormula: [] } }
  const state = { preferences: { ...defaults, ...stored } as unknown as Preferences }
  expect([select.selectApplyTopPresetByDefault(state), select.selectFilenameFormula(state)]).toEqual([null, []])
})
