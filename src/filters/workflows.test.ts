import { beforeEach, expect, test, vi } from 'vitest'
import { type SmallImage, storeWith } from '../../test/smallProject.ts'
import { zudav2OvivDefaults } from '../assessments/model/settings.ts'
import { firstPassPlusDebugPreferences, zudav2OvivDebug } from '../assessments/state.ts'
import { imagesDeleted } from '../core/actions.ts'
import { flagsChanged } from '../core/surroundings.ts'
import { imageAttributesUpdated } from '../images/images.ts'
import { createImageUpdates } from '../images/imageUpdates.ts'
import type { Asset } from '../images/model/image.ts'
import { selectAllImages } from '../images/select.ts'
import { preferences } from '../preferences/state.ts'
import { expandDuplicateGroup } from '../projects/state.ts'
import { derivedSceneUpdates } from './rerank.ts'
import { rankingWorkflow } from './workflows.ts'

beforeEach(() => void vi.useFakeTimers())

const scored = (scene: string, score: number, stack?: string): SmallImage => ({
  scene,
  stack,
  context_type: 'first',
  image_assessment_score_red: score,
  image_assessment_score_grey: score,
})

function open(images: Record<string, SmallImage>, stacked = false) {
  const store = storeWith(images, { ranked: true, stacked })
  const updates = createImageUpdates(list => store.dispatch(imageAttributesUpdated(list)))
  rankingWorkflow(store, updates)
  const ranks = () =>
    [...selectAllImages(store.getState())]
      .map(
        ({ id, firstPassPlusResult: result }) =>
          `${id}:${result ? `${result.sceneRank ?? ''}${result.assessmentType}` : '-'}`,
      )
      .join(' ')
  return { store, updates, ranks }
}

test('an image that moves to another scene is ranked there, and both scenes are ranked again', () => {
  const { store, updates, ranks } = open({ a: scored('A', 2.4), b: scored('A', 2.35), c: scored('B', 2.3) })
  expect(ranks()).toBe('a:0bestInScene b:1aboveAverage c:0bestInScene')
  const changes = new Map<string, Partial<Asset>>([['a', { sceneId: 'B' }]])
  const derived = derivedSceneUpdates(store.getState(), changes, updates)
  expect(derived.map(({ id }) => id).sort()).toEqual(['b', 'c'])
  for (const [id, attributesToUpdate] of changes) updates.queue({ id, attributesToUpdate })
  for (const update of derived) updates.queue(update)
  expect(derivedSceneUpdates(store.getState(), new Map([['c', {}]]), updates)).toEqual([])
  updates.flush()
  expect(ranks()).toBe('a:0bestInScene b:0bestInScene c:1aboveAverage')
})

test('when the best image of a scene is deleted, the next one becomes the best', () => {
  const { store, ranks } = open({ a: scored('A', 2.4), b: scored('A', 2.35), c: scored('A', 2.3) })
  store.dispatch(imagesDeleted({ activeProjectId: 'p', assetIds: ['a'] }))
  expect(ranks()).toBe('b:0bestInScene c:1aboveAverage')
})

test('the next one also becomes the best while the scene is not in the store yet', () => {
  const { store, updates, ranks } = open({ a: {}, b: {} })
  const changes = new Map<string, Partial<Asset>>()
  for (const [id, score] of Object.entries({ a: 2.4, b: 2.35 })) {
    const scores = { _debug_image_assessment_score_red: score, _debug_image_assessment_score_grey: score }
    changes.set(id, { sceneId: 'A', contextType: 'first', ...scores })
  }
  const derived = derivedSceneUpdates(store.getState(), changes, updates)
  for (const [id, attributesToUpdate] of changes) updates.queue({ id, attributesToUpdate })
  for (const update of derived) updates.queue(update)
  store.dispatch(imagesDeleted({ activeProjectId: 'p', assetIds: ['a'] }))
  updates.flush()
  expect(ranks()).toBe('b:0bestInScene')
})

test('hidden members of a stack have no rank and are never the best, unless the stack is expanded', () => {
  const { store, ranks } = open({ p: scored('A', 2.3, 'g'), q: scored('A', 2.4, 'g'), x: scored('A', 2.35) }, true)
  expect(ranks()).toBe('p:1aboveAverage q:aboveAverage x:0bestInScene')
  store.dispatch(expandDuplicateGroup({ projectId: 'p', groupId: 'g' }))
  expect(ranks()).toBe('p:2aboveAverage q:0bestInScene x:1aboveAverage')
})

test('no image keeps a rank when ranking is turned off, not even one that is not in the store yet', () => {
  const { store, updates, ranks } = open({ a: scored('A', 2.4), x: {} })
  updates.queue({ id: 'a', attributesToUpdate: { firstPassPlusResult: { assessmentType: 'average', sceneRank: 3 } } })
  store.dispatch(preferences.actions.toggleFirstPassPlusEnabled())
  expect(ranks()).toBe('a:- x:-')
  updates.flush()
  expect(ranks()).toBe('a:- x:-')
  store.dispatch(preferences.actions.toggleFirstPassPlusEnabled())
  expect(ranks()).toBe('a:0bestInScene x:-')
})

test('changed thresholds rank all images again, and the last change counts', () => {
  const { store, ranks } = open({ a: scored('A', 2.4), b: scored('B', 1) })
  const { setHardRejectRedThreshold } = firstPassPlusDebugPreferences.actions
  for (const threshold of [5, 4, 2]) store.dispatch(setHardRejectRedThreshold(threshold))
  expect(ranks()).toBe('a:0undesirable b:0undesirable')
  vi.runAllTimers()
  expect(ranks()).toBe('a:0bestInScene b:0undesirable')

  store.dispatch(firstPassPlusDebugPreferences.actions.resetToDefaults())
  const preset = {
    ...store.getState().firstPassPlusDebugPreferences,
    hardRejectRedThreshold: 3,
    redStrictnessFactor: 1,
    greyStrictnessFactor: 1,
  }
  store.dispatch(
    flagsChanged({
      firstPassPlus: { enabled: true, payload: { configOptions: { presets: { Own: preset }, defaultPreset: 'Own' } } },
    }),
  )
  vi.runAllTimers()
  expect(ranks()).toBe('a:0undesirable b:0undesirable')
  store.dispatch(flagsChanged(structuredClone(store.getState().surroundings.flags)))
  expect(vi.getTimerCount()).toBe(0)
})

test('resetting a value in the tuning panel to the current one removes the override', () => {
  const { store } = open({})
  const { setL2RBelowStdFactor, resetL2RKnob } = zudav2OvivDebug.actions
  store.dispatch(setL2RBelowStdFactor({ value: -1, resolved: zudav2OvivDefaults }))
  expect(store.getState().zudav2OvivDebug.bucketing?.belowStdFactor).toBe(0)
  store.dispatch(resetL2RKnob({ knob: 'belowStdFactor', resolved: zudav2OvivDefaults }))
  expect(store.getState().zudav2OvivDebug.bucketing).toBeNull()
})
