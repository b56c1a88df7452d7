import { expect, test } from 'vitest'
import { type SmallImage, smallDocument, storeWith } from '../../../test/smallProject.ts'
import { imagesDeleted, openProjectReady } from '../../core/actions.ts'
import { afterPaint } from '../../core/afterPaint.ts'
import { routes } from '../../core/routes.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { selectDisplayedImageIds, selectDisplayedOrder } from '../../filters/select.ts'
import { selectSelectedVisibleImages } from '../../filters/selection.ts'
import { undo } from '../../images/history.ts'
import {
  allFiltersCleared,
  filtersReplaced,
  filterValueAdded,
  imageAttributesUpdated,
  imagesFetched,
  imagesMetadataChanged,
} from '../../images/images.ts'
import { setActiveImageId, setFinElementSelected } from '../../images/viewer.ts'
import { expandDuplicateGroup, stackAllDuplicates } from '../../projects/state.ts'
import { showModal } from '../../ui/modal/state.ts'
import { keepShownWorkflow } from './keepShown.ts'

function open(images: Record<string, SmallImage>, active: string | null, selection?: string[], stacked = false) {
  const store = storeWith(images, { stacked })
  const show = (value: string, selected?: readonly string[]) =>
    store.dispatch(setActiveImageId({ value, trigger: 'adhoc', navigationType: 'adhoc', selection: selected }))
  keepShownWorkflow(store, ({ id }, selected) => show(id, selected))
  if (active) show(active, selection)
  store.dispatch(openProjectReady({ id: 'p', activeFilters: [] }))
  const seen = () => {
    const { activeImageId, selectedImageIds } = store.getState().viewer
    return `${activeImageId} of ${selectedImageIds.join(' ')}`
  }
  return { store, seen }
}
const stars = (...ids: string[]) =>
  Object.fromEntries('abcdef'.split('').map(id => [id, { rating: ids.includes(id) ? 3 : 0 }]))
const onlyStars = filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 })

test.each<[string, passing: string[], active: string | null, selection: string[] | undefined, expected: string]>([
  ['a project opens at its first image', [], null, undefined, 'a of a'],
  ['an image that stays keeps all as it was', ['c'], 'c', ['a', 'c'], 'c of a c'],
  ['the next one wins over the one before', ['b', 'd'], 'c', undefined, 'd of d'],
  ['a closer one wins over the next', ['b', 'f'], 'c', undefined, 'b of b'],
  [
    'the last of the selection gives way to the one selected before it',
    ['a', 'b', 'd'],
    'c',
    ['a', 'b', 'c'],
    'b of a b',
  ],
  ['a selection of others stays', ['a', 'b', 'd'], 'c', ['c', 'a', 'b'], 'd of a b d'],
])('%s', (_, passing, active, selection, expected) => {
  const { store, seen } = open(stars(...passing), active, selection)
  if (passing.length) store.dispatch(onlyStars)
  expect(seen()).toBe(expected)
})

test('of photographs that are compared, the next takes the place of one that goes, and no other joins them', () => {
  const { store, seen } = open(stars('a', 'd', 'e'), 'c', ['c', 'a', 'e'])
  store.dispatch(showModal({ type: 'survey-mode', viewType: 'images' }))
  store.dispatch(onlyStars)
  expect(seen()).toBe('e of a e')
})

test('an image that goes just when a key leads away from it moves nobody', () => {
  const { store, seen } = open(stars('a', 'e', 'f'), 'd')
  afterPaint(() => store.dispatch(setActiveImageId({ value: 'f', trigger: 'key_press', navigationType: 'next_prev' })))
  store.dispatch(onlyStars)
  expect(seen()).toBe('f of f')
})

test('an image to which a key has just led stays, also when the engine takes it out together with the former one', () => {
  const { store, seen } = open(stars('a', 'c', 'd', 'f'), 'c')
  store.dispatch(onlyStars)
  afterPaint(() => store.dispatch(setActiveImageId({ value: 'd', trigger: 'key_press', navigationType: 'next_prev' })))
  store.dispatch(imageAttributesUpdated(['c', 'd'].map(id => ({ id, attributesToUpdate: { rating: null } }))))
  expect(seen()).toBe('d of d')
  expect(selectDisplayedImageIds(store.getState()).join(' ')).toBe('a d f')
})

test('rating an image out of the view leads to its neighbour; nothing passes, nothing changes', () => {
  const { store, seen } = open(stars('b', 'c', 'd'), 'c')
  store.dispatch(onlyStars)
  store.dispatch(imagesMetadataChanged({ update: [{ id: 'c', rating: 1 }] }))
  expect(seen()).toBe('d of d')
  store.dispatch(imagesMetadataChanged({ update: ['b', 'd'].map(id => ({ id, rating: 1 })) }))
  expect(seen()).toBe('d of d')
})

test('rating several out of the view leads on, not back to what was judged before', () => {
  const { store, seen } = open(stars('a', 'b', 'c', 'd', 'e'), 'b', ['c', 'd', 'b'])
  store.dispatch(onlyStars)
  store.dispatch(imagesMetadataChanged({ update: ['b', 'c', 'd'].map(id => ({ id, rating: 1 })) }))
  expect(seen()).toBe('e of e')
})

test.each([
  ['leads on to the next', 'q', false, 'r of r'],
  ['shows the next image of a collapsed stack', 'p', true, 'q of q'],
])('a star that takes one of a burst out of the view %s', (_, id, stacked, expected) => {
  const { store, seen } = open({ p: { stack: 'g' }, q: { stack: 'g' }, r: { stack: 'g' } }, id, undefined, stacked)
  store.dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: null }))
  store.dispatch(imagesMetadataChanged({ update: [{ id, rating: 3 }] }))
  expect(seen()).toBe(expected)
})

test('what the engine finds or refuses takes no photograph away that is looked at, before the photographer moves', () => {
  const images = stars('b', 'c', 'd')
  const { store, seen } = open(images, 'c')
  const show = (value: string) => store.dispatch(setActiveImageId({ value, trigger: 'click', navigationType: 'adhoc' }))
  const shown = () => selectDisplayedImageIds(store.getState()).join(' ')
  store.dispatch(onlyStars)
  const lost = ['b', 'c'].map(id => ({ id, attributesToUpdate: { rating: null } }))
  store.dispatch(imageAttributesUpdated(lost))
  expect([seen(), shown()]).toEqual(['c of c', 'c d'])
  store.dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ ...images, c: {} }) }))
  expect([seen(), shown()]).toEqual(['c of c', 'b c d'])
  show('d')
  expect(shown()).toBe('b d')

  store.dispatch(imageAttributesUpdated([{ id: 'd', attributesToUpdate: { rating: null } }]))
  expect([seen(), shown()]).toEqual(['d of d', 'b d'])
  store.dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 5 }))
  expect([seen(), shown()], 'a filter that the photographer chooses holds').toEqual(['b of b', 'b'])
})

test('in the scenes view, a photograph stays whose scene is still to come, until the photographer moves', () => {
  const { store, seen } = open({ a: { scene: '1' }, b: {}, c: {}, d: { scene: '2' } }, 'b')
  const shown = () => selectDisplayedImageIds(store.getState()).join(' ')
  store.dispatch(routeChanged(routes.projectOpenScenesView))
  expect([seen(), shown()]).toEqual(['b of b', 'a b d'])
  store.dispatch(imageAttributesUpdated(['b', 'c'].map(id => ({ id, attributesToUpdate: { sceneId: '3' } }))))
  expect([seen(), shown()]).toEqual(['b of b', 'a b c d'])
})

test('a key does not wait for the list that the former photograph leaves', async () => {
  const { store } = open(stars('b', 'c', 'd'), 'c')
  store.dispatch(onlyStars)
  store.dispatch(imageAttributesUpdated([{ id: 'c', attributesToUpdate: { rating: null } }]))
  const before = selectDisplayedOrder(store.getState())
  store.dispatch(setActiveImageId({ value: 'd', trigger: 'key_press', navigationType: 'next_prev' }))
  expect(selectDisplayedOrder(store.getState())).toBe(before)
  await expect.poll(() => selectDisplayedImageIds(store.getState())).toEqual(['b', 'd'])
})

test('of photographs that are compared, none goes by itself', () => {
  const { store, seen } = open(stars('a', 'c', 'e'), 'c', ['c', 'a', 'e'])
  store.dispatch(onlyStars)
  store.dispatch(showModal({ type: 'survey-mode', viewType: 'images' }))
  store.dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { rating: null } }]))
  expect(seen()).toBe('c of c a e')
  expect(selectSelectedVisibleImages(store.getState())).toHaveLength(3)
})

test('one of a burst that is looked at stands for the stack that is just found', () => {
  const { store, seen } = open({ a: {}, q: {}, r: {}, s: {} }, 'r', undefined, true)
  const group = { duplicateGroupId: 'g' }
  store.dispatch(
    imageAttributesUpdated([
      { id: 'q', attributesToUpdate: { ...group, isDuplicatePrimary: true } },
      { id: 'r', attributesToUpdate: group },
    ]),
  )
  expect(seen()).toBe('r of r')
  expect(selectDisplayedImageIds(store.getState())).toEqual(['a', 'r', 's'])
  store.dispatch(setActiveImageId({ value: 's', trigger: 'click', navigationType: 'adhoc' }))
  expect(selectDisplayedImageIds(store.getState())).toEqual(['a', 'q', 's'])
})

test('an image hidden in a stack gives way to its primary, also when only the stacks change', () => {
  const { store, seen } = open({ a: {}, p: { stack: 'g' }, q: { stack: 'g' }, r: { stack: 'g' } }, 'a', undefined, true)
  store.dispatch(expandDuplicateGroup({ projectId: 'p', groupId: 'g' }))
  store.dispatch(setActiveImageId({ value: 'r', trigger: 'click', navigationType: 'adhoc' }))
  store.dispatch(stackAllDuplicates({ projectId: 'p' }))
  expect(seen()).toBe('p of p')
})

test('undo never leads to an image that is not shown any more', () => {
  const { store, seen } = open({ p: { stack: 'g' }, q: { stack: 'g' }, a: {}, b: {}, c: {} }, 'b', undefined, true)
  const rate = (id: string) => store.dispatch(imagesMetadataChanged({ update: [{ id, rating: 1 }] }))
  const show = (value: string) => store.dispatch(setActiveImageId({ value, trigger: 'click', navigationType: 'adhoc' }))
  store.dispatch(expandDuplicateGroup({ projectId: 'p', groupId: 'g' }))
  show('q')
  rate('q')
  store.dispatch(stackAllDuplicates({ projectId: 'p' }))
  show('b')
  store.dispatch(undo())
  expect(seen()).toBe('p of p')

  show('a')
  rate('a')
  show('c')
  const left = { p: {}, b: {}, c: {} }
  store.dispatch(imagesFetched({ projectId: 'p', images: smallDocument(left) }))
  store.dispatch(undo())
  expect(seen()).toBe('c of c')
})

test('a deleted image gives way to its neighbour', () => {
  const { store, seen } = open(stars(), 'f')
  store.dispatch(imagesDeleted({ activeProjectId: 'p', assetIds: ['f', 'e'] }))
  expect(seen()).toBe('d of d')
})

test.each<[string, Record<string, SmallImage>, leave: (store: ReturnType<typeof open>['store']) => void]>([
  [
    'who deletes all that a filter shows and clears it',
    stars('c'),
    store => {
      store.dispatch(imagesDeleted({ activeProjectId: 'p', assetIds: ['c'] }))
      store.dispatch(allFiltersCleared())
    },
  ],
  [
    'who comes to another filter by one that shows nothing',
    { a: { rating: 5 }, b: {}, c: { rating: 3 }, d: { rating: 5 } },
    store => {
      for (const rating of [4, 5])
        store.dispatch(filtersReplaced({ filters: { SHOW_BY_RATING: { type: 'SHOW_BY_RATING', param: [rating] } } }))
    },
  ],
])('%s goes on where they stood', (_, images, leave) => {
  const { store, seen } = open(images, 'c')
  store.dispatch(onlyStars)
  leave(store)
  expect(seen()).toBe('d of d')
})

test('the statistics after the last image stay, whatever the engine finds', () => {
  const { store, seen } = open(stars(), 'f')
  store.dispatch(setFinElementSelected(true))
  store.dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { captureTimestamp: 5 } }]))
  expect(seen()).toBe('null of ')
})
