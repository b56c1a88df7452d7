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
  ['showing an image selects it alone', [show('a'), show('b')], { activeImageId: 'b', selectedImageIds: ['b'] }],
  [
    'showing one of the selected images can keep the selection',
    [show('a', { selection: ['a', 'b'] }), show('b', { maintainSelection: true })],
    { selectedImageIds: ['a', 'b'] },
  ],
  ['showing an image can set the selection', [show('b', { selection: ['a', 'b'] })], { selectedImageIds: ['a', 'b'] }],
  [
    'no image is active at the statistics',
    [show('a'), setFinElementSelected(true)],
    { activeImageId: null, selectedImageIds: [], finElementSelected: true },
  ],
  ['showing an image leaves the statistics', [setFinElementSelected(true), show('a')], { finElementSelected: false }],
  [
    'one side panel closes the other',
    [setInfoPanelOpen(true), setCropPanelOpen(true)],
    { infoPanelOpen: false, cropPanelOpen: true },
  ],
  [
    'close-ups stay open beside another panel',
    [setInfoPanelOpen(true), setCloseUpsPanelOpen(true)],
    { infoPanelOpen: true, closeUpsPanelOpen: true },
  ],
  [
    'asking for an explanation again closes it',
    [setFirstPassExplainerImageId('a'), setFirstPassExplainerImageId('a')],
    { firstPassExplainerImageId: null },
  ],
  [
    'an open explanation follows to the next image',
    [show('a'), setFirstPassExplainerImageId('a'), show('b')],
    { firstPassExplainerImageId: 'b' },
  ],
  [
    'an open explanation closes at the end of the shoot',
    [show('a'), setFirstPassExplainerImageId('a'), setFinElementSelected(true)],
    { firstPassExplainerImageId: null },
  ],
  [
    'close-ups zoom in where they were panned to',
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

test('listeners of a new active image can read how it came about', () => {
  show('a')
  expect([lastNavigationTrigger(), lastNavigationType()]).toEqual(['key_press', 'next_prev'])
})
