/*
 * Runs undo and redo on a full store with two images of project p. Decisions sent as
 * imagesMetadataChanged become steps, while engine results, navigation and preferences do not. The
 * tests check what a step takes back, what it leaves alone, and when steps are skipped, dropped or
 * cleared.
 */
import { expect, test } from 'vitest'
import { configureAppStore } from '../app/store.ts'
import { imagesDeleted, projectActivated } from '../core/actions.ts'
import { recordOf } from '../core/records.ts'
import { preferencesActions } from '../preferences/state.ts'
import { redo, refusedImagesRead, undo } from './history.ts'
import { imageAttributesUpdated, imagesFetched, imagesMetadataChanged, projectAssetsAdded } from './images.ts'
import type { Asset, ImageDecision } from './model/image.ts'
import { setActiveImageId, updateFileTransferStatus } from './viewer.ts'

const asset = (id: string) => ({
  type: 'asset' as const,
  id,
  attributes: {
    path: `/shoot/${id}`,
    file_types: ['JPG'],
    rating: 0,
    color: '' as const,
    tagged: false,
    hide: false,
    status: 7,
  },
})

function opened() {
  const store = configureAppStore()
  store.dispatch(projectActivated({ id: 'p' }))
  store.dispatch(imagesFetched({ projectId: 'p', images: { data: [asset('a'), asset('b')] } }))
  return {
    ...store,
    decide: (...update: ImageDecision[]) => store.dispatch(imagesMetadataChanged({ update })),
    image: (id: string) => recordOf(store.getState().images.images, id),
  }
}

test('undo and redo walk through decisions about images', () => {
  const { decide, dispatch, image } = opened()
  // One dispatch is one step, even with two images and two fields, so a single undo takes back
  // both.
  decide({ id: 'a', rating: 3 }, { id: 'b', tag: 'rejected' })
  decide({ id: 'a', rating: 5 })
  dispatch(undo())
  expect([image('a')!.rating, image('b')!.tag]).toEqual([3, 'rejected'])
  dispatch(undo())
  // No step is left by now, so this undo changes nothing and adds nothing for redo.
  dispatch(undo())
  expect([image('a')!.rating, image('b')!.tag]).toEqual([null, 'untagged'])
  dispatch(redo())
  dispatch(redo())
  expect([image('a')!.rating, image('b')!.tag]).toEqual([5, 'rejected'])
})

test('undo keeps what the engine found, and images that arrived meanwhile', () => {
  const { decide, dispatch, image } = opened()
  decide({ id: 'a', rating: 3 })
  // This comes after the step was made. Undo writes back only the fields that the decision
  // changed, here the rating, so the scene and the focus score stay.
  dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { sceneId: 's', focusScore: 4 } }]))
  dispatch(projectAssetsAdded({ projectId: 'p', assets: [asset('c')] }))
  dispatch(undo())
  expect(image('a')).toMatchObject({ rating: null, sceneId: 's', focusScore: 4 })
  expect(image('c')).toBeDefined()
})

test('undo also restores position and looks, but not language, keys, auto-advance, consent or a running copy of files', () => {
  const { decide, dispatch, getState } = opened()
  dispatch(setActiveImageId({ value: 'a', trigger: 'click', navigationType: 'adhoc' }))
  decide({ id: 'a', rating: 3 })
  // Moving on makes no step of its own. The step of the rating holds the view from before it, with
  // a active, and that is what undo returns to.
  dispatch(setActiveImageId({ value: 'b', trigger: 'key_press', navigationType: 'next_prev' }))
  dispatch(preferencesActions.setTheme('dark'))
  const lasting = { appLocale: 'de', keyboardShortcuts: { 'rate-red': 'R' }, optInImageDataCollection: true } as const
  dispatch(preferencesActions.setPreferences(lasting))
  dispatch(preferencesActions.setRenameFiles(true))
  dispatch(preferencesActions.toggleRatingAutoAdvance())
  dispatch(updateFileTransferStatus({ inProgress: true }))
  dispatch(undo())
  expect(getState().viewer).toMatchObject({ activeImageId: 'a', fileTransfer: { inProgress: true } })
  expect(getState().preferences).toMatchObject({
    ...{ theme: 'system', ...lasting, import: { renameFiles: true }, ratings: { ratingsAutoAdvance: true } },
  })
  // Undo stored the view it replaced in the step for redo, so b and the dark theme come back.
  dispatch(redo())
  expect([getState().viewer.activeImageId, getState().preferences.theme]).toEqual(['b', 'dark'])
})

test('undoing a rotation has the photograph analysed again', () => {
  const { decide, dispatch, image } = opened()
  decide({ id: 'a', rotation: 90 })
  // Puts the status at 7 after the decision, so that the 1 expected below must come from the undo.
  dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { status: 7 } }]))
  dispatch(undo())
  expect(image('a')!.status).toBe(1)
})

test('a new decision ends redo; 49 steps are kept; a decision that changes nothing is no step', () => {
  const { decide, dispatch, image, getState } = opened()
  // The ratings run from 1 to 5 and start again, so each differs from the one before and makes a
  // step. Of the 60 steps, the oldest 11 are dropped.
  for (let step = 0; step < 60; step++) decide({ id: 'a', rating: ((step % 5) + 1) as 1 })
  // The last round already set 5, so this adds no step.
  decide({ id: 'a', rating: 5 })
  expect(getState().history.past).toHaveLength(49)
  dispatch(undo())
  // The undo brought back 4. This decision empties the future, so the redo below finds nothing and
  // a stays at 4.
  decide({ id: 'b', rating: 1 })
  dispatch(redo())
  expect(image('a')!.rating).toBe(4)
})

test('steps are kept when an image is deleted, and cleared with their project', () => {
  const { decide, dispatch, image, getState } = opened()
  decide({ id: 'a', rating: 3 }, { id: 'b', rating: 3 })
  decide({ id: 'a', rating: 5 })
  dispatch(imagesDeleted({ activeProjectId: 'p', assetIds: ['a'] }))
  // The newer step concerns only the deleted a and is skipped. The older one still has b, so its
  // rating returns to null.
  dispatch(undo())
  expect([image('a'), image('b')?.rating]).toEqual([undefined, null])
  dispatch(projectActivated({ id: 'q' }))
  const before = getState()
  dispatch(redo())
  expect(getState()).toBe(before)
})

test('undo never brings back a star that the engine has refused, and takes back accepted ones one by one', () => {
  const { decide, dispatch, image } = opened()
  const ratings = () => ['a', 'b'].map(id => image(id)?.rating)
  const refuse = (rating: number | null) => {
    // The engine's value has to be in the store first, because refusedImagesRead keeps only the
    // steps that lead to the values it finds there.
    dispatch(imageAttributesUpdated([{ id: 'b', attributesToUpdate: { rating: rating as Asset['rating'] } }])) // read again
    dispatch(refusedImagesRead({ projectId: 'p', ids: ['b'] }))
  }
  decide({ id: 'a', rating: 2 }, { id: 'b', rating: 5 })
  decide({ id: 'b', rating: 1 })
  decide({ id: 'b', rating: 2 })
  // Going back from 5, the steps to 2 and to 1 do not match and lose b. The first step, from null
  // to 5, stays.
  refuse(5)
  decide({ id: 'b', rating: 4 })
  decide({ id: 'b', rating: 3 })
  // The step to 3 goes, while 5 to 4 and null to 5 still form a chain. The two undos therefore
  // show 5 and then null for b.
  refuse(4)
  dispatch(undo())
  expect(ratings()).toEqual([2, 5])
  dispatch(undo())
  expect(ratings()).toEqual([null, null])
  // Both steps now wait for redo, and refused images are removed from all of those. Redo sets only
  // a to 2, and b keeps the engine's 5.
  refuse(5)
  dispatch(redo())
  expect(ratings()).toEqual([2, 5])
})
