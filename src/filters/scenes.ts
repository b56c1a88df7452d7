import { selectStacks } from '../assessments/select/stacks.ts'
import { allPlaces, type Groups, keepPlaces, type Members, membersOf, numberColumn } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import { type Order, placeOf, type Records, recordAt } from '../core/records.ts'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { selectActiveImage, selectActiveImageId, selectImagesById, selectSceneGroups } from '../images/select.ts'
import { selectPassing } from './activeFilters.ts'
import { rankWithin, type SceneSizes, sizesOfScenes } from './model/sceneSizes.ts'
import type { Scene, SceneList } from './model/scenes.ts'
import { selectSortOption } from './order.ts'
import { selectFilteredScenes, selectRankedFilteredScenes, selectSortedScenes } from './sceneLists.ts'
import { selectActiveImageIndex, selectDisplayedOrder, selectIsScenesView } from './select.ts'

export const selectSceneCount = (state: RootState): number => selectSceneGroups(state).names.length

const warned = numberColumn<Asset, undefined, Uint8Array>(Uint8Array, ({ firstPassResult }) =>
  firstPassResult === 'unlikely' || firstPassResult === 'undesirable' ? 1 : 0,
)
const sizes = memoize(sizesOfScenes)
export const selectSceneMetadataById = (state: RootState): SceneSizes =>
  sizes(selectSceneGroups(state), selectStacks(state), selectPassing(state), warned(selectImagesById(state), undefined))

const inEngineOrder = memoize((groups: Groups) => membersOf(groups, allPlaces(groups.of.length)))
export const selectSceneMembers = (state: RootState): Members => inEngineOrder(selectSceneGroups(state))

export function placesOfScene(groups: Groups, { places, starts }: Members, sceneId: string): Uint32Array {
  const scene = groups.numbers.get(sceneId)
  return scene === undefined ? new Uint32Array(0) : places.subarray(starts[scene], starts[scene + 1])
}

/**
 * Returns the distinct scenes of some images. Images that have no scene, or are no longer loaded, together add one
 * undefined.
 */
export function sceneIdsOfImages(state: RootState, ids: Iterable<string>): (string | undefined)[] {
  const images = selectImagesById(state)
  const { of, names } = selectSceneGroups(state)
  return [...new Set(Array.from(ids, id => names[of[placeOf(images, id) ?? -1] ?? -1]))]
}

interface BestFocus {
  /** The sharpest images. Empty if there are no others to compare them with. */
  ids: readonly string[]
  total: number
}
const FOCUS_WORTH_NAMING = 3
const bestFocus = memoize((images: Records<Asset>, places: Uint32Array): BestFocus => {
  const sharp = Array.from(places, place => recordAt(images, place)!).filter(
    image => (image.focusScore ?? 0) >= FOCUS_WORTH_NAMING,
  )
  const best = Math.max(...sharp.map(image => image.focusScore!))
  const ids = sharp.length < 2 ? [] : sharp.filter(image => image.focusScore === best).map(({ id }) => id)
  return { ids, total: places.length }
})
const shownPlaces = memoize((groups: Groups, members: Members, stacks: ReturnType<typeof selectStacks>, id: string) =>
  keepPlaces(
    placesOfScene(groups, members, id),
    place => !stacks || stacks.of[place]! < 0 || stacks.isPrimary[place] === 1,
  ),
)
/** Returns what a scene shows without filters. */
const selectPlacesInScene = (state: RootState, sceneId: string): Uint32Array =>
  shownPlaces(selectSceneGroups(state), selectSceneMembers(state), selectStacks(state), sceneId)
export const selectBestFocusInScene = (state: RootState, sceneId: string): BestFocus =>
  bestFocus(selectImagesById(state), selectPlacesInScene(state, sceneId))

// ------------------------------------------------------------------------------------------- the active image's scene

const indexOfScene = (scenes: SceneList, images: Records<Asset>, id: string | null): number | undefined => {
  const place = id === null ? undefined : placeOf(images, id)
  const index = place === undefined ? -1 : scenes.indexOfPlace(place)
  return index >= 0 && scenes.sceneOf[index]! >= 0 ? index : undefined
}
/**
 * Returns the scenes that pass the filters. It uses the list that the current view needs anyway, because the order
 * within scenes does not matter here.
 */
export const selectPassingScenes = (state: RootState): SceneList =>
  selectSortOption(state) === 'sceneRank' ? selectRankedFilteredScenes(state) : selectFilteredScenes(state)

/** Returns the index of an image's scene among those that pass the filters, or undefined if it is in none of them. */
export const selectSceneIndex = (state: RootState, imageId: string | null): number | undefined =>
  indexOfScene(selectPassingScenes(state), selectImagesById(state), imageId)
const activeSceneIndex = memoize(indexOfScene)
export const selectActiveSceneIndex = (state: RootState) =>
  activeSceneIndex(selectPassingScenes(state), selectImagesById(state), selectActiveImageId(state))
export function selectActiveScene(state: RootState): Scene | null {
  const index = selectActiveSceneIndex(state)
  return index === undefined ? null : (selectFilteredScenes(state).at(index) ?? null)
}

/**
 * Finds a photograph that the scenes view leaves out between two shown ones. Without `one` it looks from the start of
 * the shoot, without `other` to its end.
 */
export function findImageWithoutScene(
  state: RootState,
  one: string | undefined,
  other: string | undefined,
  isMeant: (image: Asset) => boolean,
): Asset | undefined {
  if (!selectIsScenesView(state)) return undefined
  const images = selectImagesById(state)
  const { order } = selectSortedScenes(state)
  const positionOf = (id: string) => order.positionOf(placeOf(images, id) ?? -1)
  if ([one, other].some(id => id !== undefined && positionOf(id) < 0)) return undefined
  const ends = [one ? positionOf(one) : -1, other ? positionOf(other) : order.places.length]
  for (let at = Math.min(...ends) + 1; at < Math.max(...ends); at++) {
    const image = recordAt(images, order.places[at]!)!
    if (image.sceneId == null && isMeant(image)) return image
  }
  return undefined
}

/**
 * Returns the position of the first and the last image of a scene in the scenes view, which leaves out images without a
 * scene.
 */
export function spanOfScene(scenes: SceneList, displayed: Order, index: number): { first: number; last: number } {
  const [start, end] = [scenes.starts[index]!, scenes.starts[index + 1]!]
  const first = displayed.positionOf(scenes.order.places[start]!)
  return { first, last: first + end - start }
}

export interface StatusBarIndices {
  imageDisplayIndex: number | null
  imageCount: number
  sceneDisplayIndex: number | null
  sceneCount: number
  rankDisplayIndex: number | null
  sceneSize: number | null
}
const displayIndex = (index: number | null | undefined) => (index == null ? null : index + 1)

export function selectStatusBarIndices(state: RootState): StatusBarIndices {
  const image = selectActiveImage(state)
  const sceneId = image?.sceneId
  const sceneSize = sceneId === undefined ? null : selectPlacesInScene(state, sceneId).length
  const rank = image?.firstPassPlusResult?.sceneRank ?? image?.sceneRank
  return statusBar(
    displayIndex(selectActiveImageIndex(state)),
    selectDisplayedOrder(state).places.length, // the scenes view leaves out photographs without a scene
    displayIndex(selectActiveSceneIndex(state)),
    selectPassingScenes(state).length,
    displayIndex(sceneSize === null ? rank : rankWithin(rank, sceneSize)),
    sceneSize,
  )
}
const statusBar = memoize(
  (
    imageDisplayIndex: number | null,
    imageCount: number,
    sceneDisplayIndex: number | null,
    sceneCount: number,
    rankDisplayIndex: number | null,
    sceneSize: number | null,
  ): StatusBarIndices => ({
    imageDisplayIndex,
    imageCount,
    sceneDisplayIndex,
    sceneCount,
    rankDisplayIndex,
    sceneSize,
  }),
)
