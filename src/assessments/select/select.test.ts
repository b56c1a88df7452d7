/*
 * Tests the selectors of this folder against a small store, by dispatching real actions and
 * reading the state back. The first group covers how presets, flags and overrides decide the
 * strength of the ranking, and the second covers how shoot highlights change the classes of
 * images. Single tests for capabilities, the stacking prompt and duplicate groups follow. Within a
 * test the steps build on each other, because they share one store, so their order matters.
 */
import { describe, expect, test } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import {
  capabilitiesResynced,
  capabilityChanged,
  selectAvailableCapabilities,
} from '../../clients/capabilities/state.ts'
import { flagsChanged } from '../../core/surroundings.ts'
import { selectFirstPassPlusCounts } from '../../filters/counts.ts'
import { imageAttributesUpdated } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { preferences } from '../../preferences/state.ts'
import { setProjectShootType, setShootHighlightsMode } from '../../projects/state.ts'
import { defaultFirstPassPlusConfig, defaultZudav2OvivBucketing, zudav2OvivDefaults } from '../model/settings.ts'
import { firstPassPlusDebugPreferences, setShootHighlights } from '../state.ts'
import { selectIsHighlightsMode, selectShootHighlightSets, selectShootHighlightsStatus } from './highlights.ts'
import {
  firstPassPlusSource,
  selectEffectiveStrengthPresetId,
  selectFirstPassPlusConfig,
  selectFirstPassPlusPresetConfig,
  selectZudav2OvivBucketing,
  zudav2OvivSource,
} from './ranking.ts'
import { selectDuplicateGroupInfo, selectStackPromptSuppressed } from './stacks.ts'

describe('the strength of the ranking', () => {
  // The changed factor just makes this a valid preset of its own; the table below compares keys
  // and sources, not thresholds.
  const strict = { ...defaultFirstPassPlusConfig, redStrictnessFactor: 9 }
  const flag = (presets: object, defaultPreset?: string) => ({
    firstPassPlus: { enabled: true, payload: { configOptions: { presets, defaultPreset } } },
  })

  // The columns are the name, the flags, the chosen preset, the expected key and the expected
  // source. In the last row, A exists only in the disabled flag, so the choice falls through to
  // the built-in "Balanced".
  test.each<[string, flags: object, chosen: string | undefined, key: string, source: string]>([
    ['is balanced by default', {}, undefined, 'Balanced', 'default'],
    ["is the photographer's choice", {}, 'Ruthless', 'Ruthless', 'userPreset'],
    [
      'follows the flag when the chosen preset is not offered',
      flag({ A: strict, B: strict }, 'B'),
      'Ruthless',
      'B',
      'defaultPreset',
    ],
    ['uses the first preset when there is no default', flag({ A: strict, B: strict }), undefined, 'A', 'default'],
    [
      'ignores a flag that is turned off',
      { firstPassPlus: { ...flag({ A: strict }).firstPassPlus, enabled: false } },
      'A',
      'Balanced',
      'default',
    ],
  ])('%s', (_, flags, chosen, key, source) => {
    const { dispatch, getState } = storeWith({})
    dispatch(flagsChanged(flags as never))
    if (chosen) dispatch(preferences.actions.setFirstPassPlusStrengthPreset(chosen))
    // Key and source come from two separate selectors, so both are checked for the same state.
    expect([selectEffectiveStrengthPresetId(getState()), selectFirstPassPlusPresetConfig(getState()).source]).toEqual([
      key,
      source,
    ])
  })

  test('an override changes one threshold, and is reported as the source', () => {
    const { dispatch, getState } = storeWith({})
    const { setEntireConfig } = firstPassPlusDebugPreferences.actions
    dispatch(setEntireConfig({ minStdThreshold: 7, redStrictnessFactor: 2 }))
    // Null removes the override of this one field. `minStdThreshold` is absent from the payload
    // and therefore keeps its 7 from the first call.
    dispatch(setEntireConfig({ redStrictnessFactor: null }))
    expect(selectFirstPassPlusConfig(getState())).toEqual({ ...defaultFirstPassPlusConfig, minStdThreshold: 7 })
    expect(firstPassPlusSource(getState())).toBe('local')
  })

  test('a preset of ranking scores uses default values for missing fields, and an invalid one is ignored', () => {
    const { dispatch, getState } = storeWith({})
    // Builds a flag with a single preset named `a` and no default, so `a` is picked as the first
    // preset.
    const zudav2Oviv = (a: object) =>
      flagsChanged({ zudav2Oviv: { enabled: true, payload: { configOptions: { presets: { a } } } } })
    dispatch(zudav2Oviv({ minStd: 3 }))
    expect(selectZudav2OvivBucketing(getState())).toEqual({ ...zudav2OvivDefaults, minStd: 3 })
    // Replaces the flag from the step before. As -3 is below the minimum of 0, its preset is
    // dropped, and both the values and the reported source go back to the default.
    dispatch(zudav2Oviv({ minStd: -3 }))
    expect([selectZudav2OvivBucketing(getState()), zudav2OvivSource(getState())]).toEqual([
      defaultZudav2OvivBucketing,
      'default',
    ])
  })
})

describe('shoot highlights', () => {
  const scored = (scene: string, score: number) => ({
    scene,
    context_type: 'first' as const,
    image_assessment_score_red: score,
    image_assessment_score_grey: score,
  })
  // The only group promotes `b`, which is not the best image of its scene. That makes the effect
  // visible in the counts.
  const highlights = {
    projectId: 'p',
    undesirableFloor: -2.25,
    enabled: true,
    totalSceneCount: 2,
    scoredSceneCount: 2,
    eligibleSceneCount: 2,
    droppedSceneCount: 0,
    groups: [{ id: 'g', primaryAssetId: 'b', memberAssetIds: ['b'] }],
  }

  // Scene A holds `a` with 3 and `b` with 2.95, and scene C holds just `c` with 3. Without
  // highlights, `a` and `c` are therefore the best of their scenes.
  function open() {
    const store = storeWith({ a: scored('A', 3), b: scored('A', 2.95), c: scored('C', 3) }, { ranked: true })
    store.dispatch(capabilitiesResynced({ shoot_highlights: true }))
    store.dispatch(flagsChanged({ shootHighlights: { enabled: true } }))
    return store
  }
  // Leaves out classes with a count of 0, so that the expectations list just the classes in use.
  const classes = (state: Parameters<typeof selectIsHighlightsMode>[0]) =>
    Object.fromEntries(
      selectFirstPassPlusCounts(state, selectIsHighlightsMode(state)).flatMap(({ value, count }) =>
        count ? [[value, count]] : [],
      ),
    )

  test('outrank the best of their scene, if there are any and the photographer wants them', () => {
    const { dispatch, getState } = open()
    expect(selectShootHighlightsStatus(getState(), 'p')).toBe('ready')
    // A result without groups must change nothing: two images are best in their scene and `b` is
    // above average.
    dispatch(setShootHighlights({ ...highlights, groups: [] }))
    expect(classes(getState())).toEqual({ bestInScene: 2, aboveAverage: 1 })
    // Now `b` is the highlight, and `a` and `c` drop from best in scene to above average, which
    // gives 1 and 2.
    dispatch(setShootHighlights(highlights))
    expect(classes(getState())).toEqual({ shootHighlight: 1, aboveAverage: 2 })
    // The highlights stay in the store. The project's setting alone must empty the promoted set.
    dispatch(setShootHighlightsMode({ projectId: 'p', enabled: false }))
    expect(selectShootHighlightSets(getState()).promotedAssetIds.size).toBe(0)
  })

  test('are off by default when the type of shoot is unknown', () => {
    const { dispatch, getState } = open()
    // Turns highlights on for "unknown" as well, to prove that this entry has no effect on the
    // default.
    const payload = { wedding: { shootHighlights: true }, unknown: { shootHighlights: true } }
    dispatch(flagsChanged({ shootHighlights: { enabled: true }, shootTypeFeatures: { enabled: true, payload } }))
    dispatch(setShootHighlights(highlights))
    dispatch(setProjectShootType({ projectId: 'p', shootType: 'unknown' }))
    expect(classes(getState())).toEqual({ bestInScene: 2, aboveAverage: 1 })
    // The explicit setting of the project wins over the default for its type of shoot.
    dispatch(setShootHighlightsMode({ projectId: 'p', enabled: true }))
    expect(classes(getState())).toEqual({ shootHighlight: 1, aboveAverage: 2 })
  })
})

test('only known capabilities count', () => {
  const { dispatch, getState } = storeWith({})
  dispatch(capabilityChanged({ name: 'scene_ranking', available: true }))
  // This name is not a known capability, so it must not show up in the result even though it is
  // reported as available.
  dispatch(capabilityChanged({ name: 'time_travel', available: true }))
  expect(selectAvailableCapabilities(getState())).toEqual(['scene_ranking'])
})

test('photographers who always stack duplicates are not asked to stack those of a shoot', () => {
  const { dispatch, getState } = storeWith({})
  // None of the reasons to leave out the question holds yet: no remembered preference, no setting
  // of the shoot's own and no stacking in effect.
  expect(selectStackPromptSuppressed(getState())).toBe(false)
  dispatch(preferences.actions.setDuplicateStackMode('stack'))
  expect(selectStackPromptSuppressed(getState())).toBe(true)
})

test('the active image knows its position among its duplicates, even if some are not loaded', () => {
  const alike = { stack: 'g' }
  const { dispatch, getState } = storeWith({ a: {}, p: alike, q: alike, r: alike })
  // Makes the image active first, because the selector reads the active image from the state.
  const look = (id: string) => {
    dispatch(setActiveImageId({ value: id, trigger: 'click', navigationType: 'adhoc' }))
    return selectDuplicateGroupInfo(getState())
  }
  const group = { groupId: 'g', primaryAssetId: 'p', memberAssetIds: ['p', 'q', 'r'], groupSize: 3 }
  expect([look('a'), look('p'), look('r')]).toEqual([
    null,
    { ...group, positionInGroup: 1 },
    { ...group, positionInGroup: 3 },
  ])
  const change = (id: string, attributesToUpdate: object) =>
    dispatch(imageAttributesUpdated([{ id, attributesToUpdate }]))
  // "gone" is not loaded. It still counts for position and size, so `r` is now 4 of 4, but it is
  // left out of `memberAssetIds`.
  change('p', { duplicateMemberAssetIds: ['p', 'gone', 'q', 'r'] })
  expect(look('r')).toEqual({ ...group, positionInGroup: 4, groupSize: 4 })
  // Without the stored list, the members are rebuilt from the loaded images: the primary first,
  // then the others sorted by id. That puts `q` second of three.
  change('p', { duplicateMemberAssetIds: undefined })
  expect(look('q')).toEqual({ ...group, positionInGroup: 2 })
  // With no primary left in the group, there is nothing to describe it by, even though three
  // images still share its id.
  change('p', { isDuplicatePrimary: false })
  expect(look('q')).toBeNull()
})
