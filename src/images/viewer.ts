import { createAction } from '@reduxjs/toolkit'
import { closeProject, projectActivated } from '../core/actions.ts'
import { plainReducer } from '../core/plainReducer.ts'
import type { Filters } from './model/filter.ts'
import { selectionAround } from './model/selection.ts'
import { type NavigationType, noteNavigation } from './navigation.ts'

declare module '../core/store.ts' {
  interface RootState {
    viewer: ViewerState
    zoom: ZoomSlice
  }
}

// ------------------------------------------------------------------------------------------- viewer

/** The active and selected images, and the panels beside them. */
export interface ViewerState {
  activeImageId: string | null
  /** The selected images, in the order in which they were selected. */
  selectedImageIds: readonly string[]
  /** Whether the statistics card after the last image is shown. No image is then active or selected. */
  finElementSelected: boolean
  kept: KeptInView | null
  /**
   * A scene whose photographs stay in the order in which they were taken, because it was ranked while one of them was
   * active.
   */
  unsortedScene: string | null
  infoPanelOpen: boolean
  cropPanelOpen: boolean
  preEditPanelOpen: boolean
  closeUpsPanelOpen: boolean
  chosenCloseUpsPanelMode: 'elements' | 'pan'
  closeUpsPanAndZoom: PanAndZoom
  fileTransfer: FileTransfer
  firstPassExplainerImageId: string | null
}
/**
 * Images that stay in view, although a finding of the engine would have removed them while they were looked at. They
 * stay until the photographer looks at another image or changes the filters; after a key press a moment longer, because
 * making new lists would delay the next key.
 */
interface KeptInView {
  ids: readonly string[]
  filters: Filters
}
export interface Point {
  x: number
  y: number
}
/** The visible part of the content. On each axis, 0 is its start and 1 its end. */
export interface PanAndZoom {
  position: Point
  zoom: number
}
/** A running copy or move of files. */
export interface FileTransfer {
  inProgress: boolean
  transferType?: 'copy' | 'move'
}

export const viewerInitialState: ViewerState = {
  activeImageId: null,
  selectedImageIds: [],
  finElementSelected: false,
  kept: null,
  unsortedScene: null,
  infoPanelOpen: false,
  cropPanelOpen: false,
  preEditPanelOpen: false,
  closeUpsPanelOpen: false,
  chosenCloseUpsPanelMode: 'elements',
  closeUpsPanAndZoom: { position: { x: 0.5, y: 0.5 }, zoom: 1 },
  fileTransfer: { inProgress: false },
  firstPassExplainerImageId: null,
}

export interface ActiveImageChange {
  value: string | null
  trigger: string
  navigationType: NavigationType
  maintainSelection?: boolean
  selection?: readonly string[]
}

/** Notes the navigation before the store changes, so that listeners of the change can read how it came about. */
export const setActiveImageId = createAction('viewer/setActiveImageId', (payload: ActiveImageChange) => {
  noteNavigation(payload)
  return { payload }
})
export const setSelectedImageIds = createAction<{ value: readonly string[]; trigger?: string }>(
  'viewer/setSelectedImageIds',
)
export const setFinElementSelected = createAction<boolean>('viewer/setFinElementSelected')
export const imagesKeptInView = createAction<KeptInView | null>('viewer/imagesKeptInView')
export const sceneKeptUnsorted = createAction<string | null>('viewer/sceneKeptUnsorted')
export const setInfoPanelOpen = createAction<boolean>('viewer/setInfoPanelOpen')
export const setCropPanelOpen = createAction<boolean>('viewer/setCropPanelOpen')
export const setPreEditPanelOpen = createAction<boolean>('viewer/setPreEditPanelOpen')
export const setCloseUpsPanelOpen = createAction<boolean>('viewer/setCloseUpsPanelOpen')
export const setChosenCloseUpsPanelMode = createAction<ViewerState['chosenCloseUpsPanelMode']>(
  'viewer/setChosenCloseUpsPanelMode',
)
export const setCloseUpsPanAndZoom = createAction<Partial<PanAndZoom>>('viewer/setCloseUpsPanAndZoom')
export const setFirstPassExplainerImageId = createAction<string | null>('viewer/setFirstPassExplainerImageId')
export const updateFileTransferStatus = createAction<FileTransfer>('viewer/updateFileTransferStatus')

/**
 * Whether a key or a rating has moved on to the next photograph. Follow-up work then waits until that one is on the
 * screen.
 */
export const isStep = ({ trigger, navigationType }: Pick<ActiveImageChange, 'trigger' | 'navigationType'>): boolean =>
  trigger === 'key_press' || navigationType === 'auto_advance'

export const viewerReducer = plainReducer(viewerInitialState, on => [
  on(setActiveImageId, (state, { value, maintainSelection, selection, ...how }) => ({
    ...state,
    kept: isStep(how) || state.kept?.ids.includes(value ?? '') ? state.kept : null,
    activeImageId: value,
    finElementSelected: value === null && state.finElementSelected,
    selectedImageIds: selectionAround(value, selection ?? (maintainSelection ? state.selectedImageIds : [])),
    firstPassExplainerImageId: state.firstPassExplainerImageId && value,
  })),
  on(setSelectedImageIds, (state, { value }) => ({
    ...state,
    selectedImageIds: selectionAround(state.activeImageId, value),
  })),
  on(setFinElementSelected, (state, selected) =>
    selected
      ? {
          ...state,
          finElementSelected: true,
          activeImageId: null,
          selectedImageIds: [],
          firstPassExplainerImageId: null,
        }
      : { ...state, finElementSelected: false },
  ),
  on(imagesKeptInView, (state, kept) => ({ ...state, kept })),
  on(sceneKeptUnsorted, (state, unsortedScene) => ({ ...state, unsortedScene })),
  on(setInfoPanelOpen, (state, open) => withPanel(state, 'infoPanelOpen', open)),
  on(setCropPanelOpen, (state, open) => withPanel(state, 'cropPanelOpen', open)),
  on(setPreEditPanelOpen, (state, open) => withPanel(state, 'preEditPanelOpen', open)),
  on(setCloseUpsPanelOpen, (state, closeUpsPanelOpen) => ({ ...state, closeUpsPanelOpen })),
  on(setChosenCloseUpsPanelMode, (state, chosenCloseUpsPanelMode) => ({ ...state, chosenCloseUpsPanelMode })),
  on(setCloseUpsPanAndZoom, (state, { zoom, position }) => {
    const now = state.closeUpsPanAndZoom
    const next = { position: position ?? now.position, zoom: zoom ?? now.zoom }
    return next.position === now.position && next.zoom === now.zoom ? state : { ...state, closeUpsPanAndZoom: next }
  }),
  on(setFirstPassExplainerImageId, (state, id) => ({
    ...state,
    firstPassExplainerImageId: id === state.firstPassExplainerImageId ? null : id,
  })),
  on(updateFileTransferStatus, (state, fileTransfer) => ({ ...state, fileTransfer })),
  on(projectActivated, withoutActiveImage),
  on(closeProject, (state, { isTabGone }) => (isTabGone ? withoutActiveImage(state) : state)),
])

/** Clears the active image and the selection, because keys must not act on images of the project that was left. */
function withoutActiveImage(state: ViewerState): ViewerState {
  return {
    ...state,
    activeImageId: null,
    selectedImageIds: [],
    finElementSelected: false,
    unsortedScene: null,
    firstPassExplainerImageId: null,
  }
}

/** These three panels share one place: opening one closes the others. */
const sidePanels = { infoPanelOpen: false, cropPanelOpen: false, preEditPanelOpen: false }
function withPanel(state: ViewerState, panel: keyof typeof sidePanels, open: boolean): ViewerState {
  return open ? { ...state, ...sidePanels, [panel]: true } : { ...state, [panel]: false }
}

// ------------------------------------------------------------------------------------------- zoom

/** The target that the zoomed view follows. */
export type ZoomState =
  | { type: 'manual'; x: number; y: number }
  | { type: 'face'; faceId: string }
  | { type: 'hotPoint' }
  | { type: 'noTarget' }
export const manualCentreTarget: ZoomState = { type: 'manual', x: 0.5, y: 0.5 }
export const noZoomTarget: ZoomState = { type: 'noTarget' }

export interface ZoomSlice {
  zoomState: ZoomState
  zoomActive: boolean
  zoomPreset: number
  /** The image on which the zoom was locked to the hot point. */
  hotPointLockImageId: string | null
}
const zoomInitialState: ZoomSlice = {
  zoomState: manualCentreTarget,
  zoomActive: false,
  zoomPreset: 1,
  hotPointLockImageId: null,
}

export const setZoomActive = createAction('zoom/setZoomActive', (value: boolean, trigger?: string) => ({
  payload: value,
  meta: { trigger },
}))
export const toggleZoomActive = createAction('zoom/toggleZoomActive')
export const setZoomState = createAction<ZoomState>('zoom/setZoomState')
export const engageHotPointLock = createAction<string>('zoom/engageHotPointLock')
export const setZoomPreset = createAction<number>('zoom/setZoomPreset')
export const resetZoom = createAction('zoom/resetZoom')

export const zoomReducer = plainReducer(zoomInitialState, on => [
  on(setZoomActive, (state, zoomActive) => ({ ...state, zoomActive })),
  on(toggleZoomActive, state => ({ ...state, zoomActive: !state.zoomActive })),
  on(setZoomState, (state, zoomState) => ({
    ...state,
    zoomState,
    hotPointLockImageId: zoomState.type === 'hotPoint' ? state.hotPointLockImageId : null,
  })),
  on(engageHotPointLock, (state, hotPointLockImageId) => ({ ...state, hotPointLockImageId })),
  on(setZoomPreset, (state, zoomPreset) => ({ ...state, zoomPreset, zoomActive: true })),
  on(resetZoom, state => ({ ...state, zoomPreset: 1, zoomActive: false })),
])
