import { ImageStatus } from '../../platform/engine/contract.ts'
import { allPlaces, type Groups, groupColumn } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import { Order, placeOf, RecordList, type Records, recordOf } from '../core/records.ts'
import type { RootState } from '../core/store.ts'
import type { Asset } from './model/image.ts'

// ------------------------------------------------------------------------------------------- images

/** Returns all images of the open project. `recordOf` finds one by its id. */
export const selectImagesById = (state: RootState) => state.images.images
export const selectOrderedImageIds = (state: RootState) => state.images.images.ids
export const selectImage = (state: RootState, id: string): Asset | undefined => recordOf(state.images.images, id)
export const selectImagesLoading = (state: RootState) => state.images.imagesLoading
export const selectFiltersOpen = (state: RootState) => state.images.filtersOpen
export const selectSortKey = (state: RootState) => state.images.sortKey
export const selectSortDirection = (state: RootState) => state.images.sortDirection

const inEngineOrder = memoize((ids: readonly string[]) => new Order(allPlaces(ids.length)))
const allImages = memoize((images: Records<Asset>, order: Order) => new RecordList(images, order))
/** Returns all images in the engine's order, later ones last. */
export const selectAllImages = (state: RootState): RecordList<Asset> =>
  allImages(state.images.images, inEngineOrder(state.images.images.ids))

const byCameraSerial = memoize((images: RecordList<Asset>) => Map.groupBy(images, image => image.cameraSerial))
export const selectImagesByCameraSerial = (state: RootState): ReadonlyMap<string, readonly Asset[]> =>
  byCameraSerial(selectAllImages(state))

export const hasMetadataRead = ({ status }: Asset) => (status & ImageStatus.MetadataRead) !== 0
/** Whether stars, colour and tag can be shown: they have been read, or the photographer has already decided. */
export const hasKnownMarks = (image: Asset) =>
  hasMetadataRead(image) || image.rating !== null || image.color !== null || image.tag !== 'untagged'
export const hasFaces = ({ status }: Asset) => (status & ImageStatus.Faces) !== 0
export const hasAssessments = ({ status }: Asset) => (status & ImageStatus.Assessments) !== 0
export const hasFirstPassResult = ({ firstPassResult }: Asset) => !!firstPassResult

const scenes = groupColumn((image: Asset, _: undefined) => image.sceneId)
/** Returns the project's scenes by place. The result keeps its reference while no image changes its scene. */
export const selectSceneGroups = (state: RootState): Groups => scenes(state.images.images, undefined)

export interface SceneIds {
  get(imageId: string): string | undefined
}
const sceneIds = memoize(
  (ids: readonly string[], { of, names }: Groups): SceneIds => ({
    get: imageId => names[of[placeOf({ ids }, imageId) ?? -1] ?? -1],
  }),
)
export const selectSceneIdByImageId = (state: RootState): SceneIds =>
  sceneIds(state.images.images.ids, selectSceneGroups(state))

// ------------------------------------------------------------------------------------------- what is active and selected

export const selectViewerState = (state: RootState) => state.viewer
export const selectActiveImageId = (state: RootState) => state.viewer.activeImageId
export const selectSelectedImageIds = (state: RootState) => state.viewer.selectedImageIds
const setOf = memoize((ids: readonly string[]): ReadonlySet<string> => new Set(ids))
/** Returns the selected ids as a set, for asking about single images. */
export const selectSelectedIdSet = (state: RootState) => setOf(state.viewer.selectedImageIds)

/** Returns null without an active image, and undefined when it no longer exists. */
export const selectActiveImage = (state: RootState): Asset | null | undefined =>
  state.viewer.activeImageId === null ? null : selectImage(state, state.viewer.activeImageId)

const keptPlaces = memoize((ids: readonly string[], kept: readonly string[]): readonly number[] =>
  kept.map(id => placeOf({ ids }, id)).filter(place => place !== undefined),
)
const noIds: readonly string[] = []
/** Returns the places that lists show in spite of filters and stacks. */
export const selectKeptPlaces = ({ viewer: { kept }, images }: RootState): readonly number[] =>
  keptPlaces(images.images.ids, kept?.filters === images.filters ? kept.ids : noIds)

const selectedImages = memoize((images: RootState['images']['images'], ids: readonly string[]) =>
  ids.map(id => recordOf(images, id)).filter(image => image !== undefined),
)
export const selectSelectedImages = (state: RootState): readonly Asset[] =>
  selectedImages(state.images.images, state.viewer.selectedImageIds)
export const selectSelectedImageCount = (state: RootState) => selectSelectedImages(state).length

const distinct = <Field extends 'rating' | 'color' | 'tag'>(field: Field) =>
  memoize((images: readonly Asset[]) => [...new Set(images.map(image => image[field]))], sameItems)
const ratings = distinct('rating')
const colors = distinct('color')
const tags = distinct('tag')
export const selectSelectedImageRatings = (state: RootState) => ratings(selectSelectedImages(state))
export const selectSelectedImageColors = (state: RootState) => colors(selectSelectedImages(state))
export const selectSelectedImageTags = (state: RootState) => tags(selectSelectedImages(state))

function sameItems(a: readonly unknown[], b: readonly unknown[]): boolean {
  return a.length === b.length && a.every((item, at) => item === b[at])
}

// ------------------------------------------------------------------------------------------- panels beside the images

export const selectInfoPanelOpen = ({ viewer }: RootState) => viewer.infoPanelOpen
export const selectCropPanelOpen = ({ viewer }: RootState) => viewer.cropPanelOpen
export const selectPreEditPanelOpen = ({ viewer }: RootState) => viewer.preEditPanelOpen
export const selectCloseUpsPanelOpen = ({ viewer }: RootState) => viewer.closeUpsPanelOpen
export const selectCloseUpsPanelMode = ({ viewer }: RootState) => viewer.chosenCloseUpsPanelMode
export const selectCloseUpsPanAndZoom = ({ viewer }: RootState) => viewer.closeUpsPanAndZoom
export const selectFinElementSelected = ({ viewer }: RootState) => viewer.finElementSelected
export const selectFirstPassExplainerImageId = ({ viewer }: RootState) => viewer.firstPassExplainerImageId
export const selectIsFirstPassExplainerOpen = ({ viewer }: RootState) => viewer.firstPassExplainerImageId !== null

// ------------------------------------------------------------------------------------------- zoom

export const selectZoomState = (state: RootState) => state.zoom.zoomState
export const selectZoomActive = (state: RootState) => state.zoom.zoomActive
export const selectZoomPreset = (state: RootState) => state.zoom.zoomPreset
export const selectHotPointLockImageId = (state: RootState) => state.zoom.hotPointLockImageId
