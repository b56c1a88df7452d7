/*
 * Checks the reducers alone, without a store or selectors. `after` folds a list of actions over
 * the initial state, so each case reads as a history whose order matters, and the small builders
 * fix the project to `p`. Expectations look at the raw state, where a missing entry and
 * `noPresetId` mean different things.
 */
import { expect, test } from 'vitest'
import { projectsDeleted } from '../core/actions.ts'
import { getById, idsOf } from '../core/idMap.ts'
import { profiles, profilesActions } from './profilesState.ts'
import { preEditActions as act, noPresetId, type PreEditState, preEdit } from './state.ts'

type Action = Parameters<typeof preEdit.reducer>[1]
const after = (...actions: Action[]) => actions.reduce(preEdit.reducer, preEdit.getInitialState())
const applied = (...presetIds: string[]) => act.seedAppliedPresets({ projectId: 'p', presetIds })
const style = (assetId: string, styleId: string) => act.setActivePreset({ projectId: 'p', assetId, styleId })
/**
 * Reads only the image's own entry. Undefined means that the image follows its project, while
 * `noPresetId` is a choice that overrides it.
 */
const styleOf = (state: PreEditState, id: string) => getById(state.assetStylesByProject.p ?? {}, id)

test('a project starts once with the styles chosen last', () => {
  const added = [act.addToApplied({ projectId: 'o', styleId: 'a' }), act.addToApplied({ projectId: 'o', styleId: 'b' })]
  const seed = act.seedAppliedPresets({ projectId: 'p' })
  // The first seed gives `p` the list `a`, `b` that was built up in `o`. The second finds that `p`
  // already has a list and must leave it at `b`.
  const state = after(...added, seed, act.removeFromApplied({ projectId: 'p', styleId: 'a' }), seed)
  expect(state.appliedPresetIdsByProject).toEqual({ o: ['a', 'b'], p: ['b'] })
  expect(after(applied('a', noPresetId, 'b')).appliedPresetIdsByProject.p).toEqual(['a', 'b'])
})

test('a style that is removed leaves images, project and pointer', () => {
  // The hover comes after both styles are set, because choosing a style clears it too. Set
  // earlier, it would be null before the removal.
  const state = after(
    act.seedAppliedPresets({ projectId: 'p', presetIds: ['a', 'b'], primaryId: 'a' }),
    style('i1', 'a'),
    style('i2', 'b'),
    act.setHoveredStyleId('a'),
    act.removeFromApplied({ projectId: 'p', styleId: 'a' }),
  )
  expect([state.activeStyleIdByProject, state.hoveredStyleId, idsOf(state.assetStylesByProject.p!)]).toEqual([
    {},
    null,
    ['i2'],
  ])
})

test('deleting a style removes it from every project, and its photographs then have none', () => {
  const state = after(
    applied('a', 'b'), // photographs are shown in the first
    act.addToApplied({ projectId: 'p', styleId: 'c' }),
    style('i1', 'a'),
    style('i2', 'c'),
    act.seedAppliedPresets({ projectId: 'o', presetIds: ['c', 'b'], primaryId: 'b' }),
    act.seedAppliedPresets({ projectId: 'other', presetIds: ['c', 'a'], primaryId: 'c' }),
    act.stylesDeleted(['a', 'b']),
  )
  // `p` never had a primary style, so its photographs followed `a`, the first preset. It needs an
  // explicit `noPresetId` now, or they would fall through to `c`, the first one left.
  expect(state).toMatchObject({
    appliedPresetIdsByProject: { p: ['c'], o: ['c'], other: ['c'] },
    lastSelectedPresetIds: ['c'],
    activeStyleIdByProject: { p: noPresetId, o: noPresetId, other: 'c' },
  })
  expect([styleOf(state, 'i1'), styleOf(state, 'i2')]).toEqual([noPresetId, 'c'])
})

// `toIndex` is the place in the finished list: `a` moved from 0 to 2 ends up last. Index 3 is past
// the end of three presets and changes nothing.
test.each([
  [0, 2, 'bca'],
  [2, 0, 'cab'],
  [0, 3, 'abc'],
])('moving the style at %i to %i gives %s', (fromIndex, toIndex, order) => {
  const state = after(applied('a', 'b', 'c'), act.reorderApplied({ projectId: 'p', fromIndex, toIndex }))
  expect(state.appliedPresetIdsByProject.p!.join('')).toBe(order)
})

test.each([
  ['c', 'forward', 'a'],
  ['a', 'back', 'c'],
  [noPresetId, 'forward', 'a'],
  [noPresetId, 'back', 'c'],
] as const)('from %s, %s comes %s', (from, direction, to) => {
  // The image has no style of its own yet, so the cycle starts from `projectDefaultPresetId`. It
  // wraps at both ends, and "no style" is a starting point but not a stop between `c` and `a`.
  const cycle = { projectId: 'p', assetId: 'i1', direction, projectDefaultPresetId: from }
  const one = after(applied('a', 'b', 'c'), act.cycleActivePreset({ ...cycle, selectedAssetIds: ['i1'] }))
  expect(styleOf(one, 'i1')).toBe(to)
  const several = after(applied('a', 'b', 'c'), act.cycleActivePreset({ ...cycle, selectedAssetIds: ['i1', 'i2'] }))
  expect([styleOf(several, 'i1'), styleOf(several, 'i2')]).toEqual([to, to])
})

test('toggling hides the style of an image and shows it again', () => {
  const toggle = act.toggleNoPreset({ projectId: 'p', assetId: 'i1', projectDefaultPresetId: 'a' })
  expect(styleOf(after(toggle), 'i1')).toBe(noPresetId)
  expect(styleOf(after(toggle, toggle), 'i1')).toBe('a')
  // With no style to hide or to return to, toggling picks the first applied preset.
  const never = act.toggleNoPreset({ projectId: 'p', assetId: 'i1', projectDefaultPresetId: noPresetId })
  expect(styleOf(after(applied('b', 'c'), never), 'i1')).toBe('b')
})

test('a deleted project leaves nothing', () => {
  const state = after(
    applied('a'),
    style('i1', 'a'),
    act.projectOpened({ projectId: 'p' }),
    projectsDeleted({ ids: ['p'] }),
  )
  expect(state).toEqual({ ...preEdit.getInitialState(), lastSelectedPresetIds: null })
})

test('a video that was due counts as seen when it ends', () => {
  const due = profiles.reducer(undefined, profilesActions.setShouldShowNewUserEditOptOutVideo(true))
  expect(profiles.reducer(due, profilesActions.editOptOutVideoConcluded())).toMatchObject({
    hasSeenNewUserEditOptOutVideo: true,
    hasSeenExperiencedUserEditOptOutVideo: false,
    shouldShowNewUserEditOptOutVideo: false,
  })
})
