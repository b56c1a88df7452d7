import { expect, test } from 'vitest'
import { lastNavigationTrigger, lastNavigationType } from './navigation.ts'
import {
  engageHotPointLock,
  resetZoom,
  setActiveImageId,
  setCloseUpsPanAndZoom,
  setCloseUpsPanelOpen,
  setCropPanelOpen,
  setFinElementSelected,
  setFirstPassExplainerImageId,
  setInfoPanelOpen,
  setZoomPreset,
  setZoomState,
  viewerInitialState,
  viewerReducer,
  zoomReducer,
} from './viewer.ts'

type Action = Parameters<typeof viewerReducer>[1]
const viewerAfter = (...actions: Action[]) => actions.reduce(viewerReducer, viewerInitialState)
const show = (value: string, more: object = {}) =>
  setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev', ...more })

test.each<[string, Action[], object]>([
  ['an active image is the selection', [show('a'), show('b')], { activeImageId: 'b', selectedImageIds: ['b'] }],
  [
    'unless it is one of several that stay selected',
    [show('a', { selection: ['a', 'b'] }), show('b', { maintainSelection: true })],
    { selectedImageIds: ['a', 'b'] },
  ],
  ['or is given', [show('b', { selection: ['a', 'b'] })], { selectedImageIds: ['a', 'b'] }],
  [
    'at the statistics no image is active',
    [show('a'), setFinElementSelected(true)],
    { activeImageId: null, selectedImageIds: [], finElementSelected: true },
  ],
  ['an image leads back from them', [setFinElementSelected(true), show('a')], { finElementSelected: false }],
  [
    'one side panel closes the other',
    [setInfoPanelOpen(true), setCropPanelOpen(true)],
    { infoPanelOpen: false, cropPanelOpen: true },
  ],
  [
    'close-ups stand beside any',
    [setInfoPanelOpen(true), setCloseUpsPanelOpen(true)],
    { infoPanelOpen: true, closeUpsPanelOpen: true },
  ],
  [
    'an explanation closes when asked for again',
    [setFirstPassExplainerImageId('a'), setFirstPassExplainerImageId('a')],
    { firstPassExplainerImageId: null },
  ],
  [
    'and follows to the next image',
    [show('a'), setFirstPassExplainerImageId('a'), show('b')],
    { firstPassExplainerImageId: 'b' },
  ],
  [
    'close-ups zoom where they were panned',
    [setCloseUpsPanAndZoom({ position: { x: 0, y: 1 } }), setCloseUpsPanAndZoom({ zoom: 3 })],
    { closeUpsPanAndZoom: { position: { x: 0, y: 1 }, zoom: 3 } },
  ],
])('%s', (_, actions, expected) => expect(viewerAfter(...actions)).toMatchObject(expected))

test('a preset zooms in; following a face releases the hot point', () => {
  const zoomed = [engageHotPointLock('a'), setZoomState({ type: 'hotPoint' }), setZoomPreset(2)].reduce(
    zoomReducer,
    undefined,
  )
  expect(zoomed).toMatchObject({ zoomActive: true, zoomPreset: 2, hotPointLockImageId: 'a' })
  expect([setZoomState({ type: 'face', faceId: 'f' }), resetZoom()].reduce(zoomReducer, zoomed)).toEqual({
    zoomState: { type: 'face', faceId: 'f' },
    zoomActive: false,
    zoomPreset: 1,
    hotPointLockImageId: null,
  })
})

test('whoever hears of a new active image can read how it came about', () => {
  show('a')
  expect([lastNavigationTrigger(), lastNavigationType()]).toEqual(['key_press', 'next_prev'])
})
