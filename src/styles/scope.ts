import { useSelector } from 'react-redux'
import { numberColumn } from '../core/columns.ts'
import { getById } from '../core/idMap.ts'
import { memoize } from '../core/memoize.ts'
import { type Order, placeOf } from '../core/records.ts'
import type { RootState } from '../core/store.ts'
import { selectDisplayedImageIds, selectDisplayedOrder, selectUnfilteredDisplayedImageIds } from '../filters/select.ts'
import { selectSelectedPositions } from '../filters/selection.ts'
import { type Asset, isRawImage } from '../images/model/image.ts'
import { selectActiveImageId, selectImagesById, selectSelectedIdSet } from '../images/select.ts'
import type { OwnStyles } from './model/ownStyles.ts'
import { selectAssetStylesForProject, selectProjectActiveStyleId, selectStyleIdForImage } from './select.ts'
import { noPresetId } from './state.ts'

/** The images that "apply to all" gives the active image's style. */
export interface PreEditScope {
  /** It is `displayed` when a filter hides other images. */
  mode: 'selection' | 'project' | 'displayed'
  ids: readonly string[]
  /** Whether all of them already have the style. */
  applied: boolean
}

// Views ask at every key press. Results for all images are therefore kept until the lists or the styles change.

export function selectPreEditScope(state: RootState): PreEditScope {
  const selected = selectSelectedShownIds(state)
  if (isPartSelected(state, selected)) {
    return selectedScope('selection', selected, selectAllShareActiveImageStyle(state, selected))
  }
  const ids = selectDisplayedImageIds(state)
  const all = selectUnfilteredDisplayedImageIds(state)
  const order = selectDisplayedOrder(state)
  if (all.length && areAllDisplayed(selectImagesById(state).ids, all, order))
    return displayedScope('project', ids, isAllInProjectStyle(state, order))
  return displayedScope('displayed', ids, selectAllShareActiveImageStyle(state, ids))
}
export const usePreEditScope = (): PreEditScope => useSelector(selectPreEditScope)

const scopeOf = () =>
  memoize((mode: PreEditScope['mode'], ids: readonly string[], applied: boolean) => ({ mode, ids, applied }))
const selectedScope = scopeOf()
const displayedScope = scopeOf()

const idsAt = memoize((ids: readonly string[], { places }: Order, positions: Uint32Array): readonly string[] =>
  Array.from(positions, position => ids[places[position]!]!),
)
/** Leaves out selected images that a filter hides, so that nothing changes unseen. */
const selectSelectedShownIds = (state: RootState) =>
  idsAt(selectImagesById(state).ids, selectDisplayedOrder(state), selectSelectedPositions(state))

/** Whether several images are selected, but not all that the view could show. */
function isPartSelected(state: RootState, selected: readonly string[]): boolean {
  if (selected.length < 2) return false
  const all = selectUnfilteredDisplayedImageIds(state)
  return selected.length < all.length || !all.length || !all.every(id => selectSelectedIdSet(state).has(id))
}

const areAllDisplayed = memoize((ids: readonly string[], all: readonly string[], displayed: Order) =>
  displayed.places.length < all.length ? false : all.every(id => displayed.positionOf(placeOf({ ids }, id)!) >= 0),
)

/** Whether the active image has a style and all the others have the same one. */
export function selectAllShareActiveImageStyle(state: RootState, ids: readonly string[]): boolean {
  const activeId = selectActiveImageId(state)
  const styleId = activeId === null ? undefined : selectStyleIdForImage(state, activeId)
  const projectId = state.projects.activeProjectId
  if (!styleId || projectId === null) return false
  const images = selectImagesById(state)
  const own = selectAssetStylesForProject(state, projectId)
  const common = commonStyle(ids, images.ids, own, selectProjectActiveStyleId(state, projectId), rawFiles(images, null))
  return common === styleId
}

const rawFiles = numberColumn<Asset, null, Uint8Array>(Uint8Array, image => Number(isRawImage(image)))

/** Returns the style that all RAW files among them share, or undefined when they differ. */
const commonStyle = memoize(
  (listed: readonly string[], ids: readonly string[], own: OwnStyles, ofOthers: string, isRaw: Uint8Array) => {
    let common: string | undefined
    for (const id of listed) {
      const place = placeOf({ ids }, id)
      if (place !== undefined && !isRaw[place]) continue
      const styleId = getById(own, id) ?? ofOthers
      if (common !== undefined && styleId !== common) return undefined
      common = styleId
    }
    return common ?? (listed.length ? noPresetId : undefined)
  },
)

function isAllInProjectStyle(state: RootState, displayed: Order): boolean {
  const projectId = state.projects.activeProjectId
  const activeId = selectActiveImageId(state)
  if (!state.preEdit.settings.enabled || projectId === null || activeId === null) return false
  const own = selectAssetStylesForProject(state, projectId)
  const styleId = selectProjectActiveStyleId(state, projectId)
  return (
    (getById(own, activeId) ?? styleId) === styleId &&
    !hasOtherStyle(selectImagesById(state).ids, displayed, own, styleId)
  )
}
/** Whether any of the displayed images has another style of its own. */
const hasOtherStyle = memoize((ids: readonly string[], displayed: Order, own: OwnStyles, styleId: string) =>
  Object.values(own).some(drawer =>
    Object.entries(drawer).some(
      ([id, ofImage]) => ofImage !== styleId && displayed.positionOf(placeOf({ ids }, id) ?? -1) >= 0,
    ),
  ),
)
