/*
 * Computes the numbers for the closing page from the images, the viewed ids and the scenes in the
 * store. The selector gathers its inputs, and memoized helpers do the counting, so that an
 * unrelated store change needn't cause a recount or a new result object. Ratings and scores are
 * kept as number columns indexed by an image's place, which is also how the scenes refer to their
 * images.
 */
import { numberColumn } from '../../core/columns.ts'
import { type IdSet, idsOf } from '../../core/idMap.ts'
import { memoize } from '../../core/memoize.ts'
import { placeOf, type Records } from '../../core/records.ts'
import type { RootState } from '../../core/store.ts'
import type { SceneList } from '../../filters/model/scenes.ts'
import { selectAllScenes } from '../../filters/sceneLists.ts'
import { type Asset, isRated } from '../../images/model/image.ts'
import { selectImagesById } from '../../images/select.ts'
import { areScenesReady } from '../../projects/model/project.ts'
import { selectImagesProject, selectProjectUi } from '../../projects/select.ts'

/** The photographer's progress in a shoot, regardless of filters. */
export interface FinStatistics {
  imagesCount: number
  imagesViewedCount: number
  imagesRatedCount: number
  /**
   * Images outside any scene count as one scene if they are between two others. 0 while the engine is finding scenes.
   */
  scenesCount: number
  scenesRatedCount: number
  /** Images without a score count as 0. */
  averageFocusScore: number
}

/**
 * Holds 1 for a rated image and 0 for any other, so the sum of the column is the number of rated
 * images.
 */
const rated = numberColumn<Asset, undefined, Uint8Array>(Uint8Array, image => Number(isRated(image)))
const focusScores = numberColumn<Asset, undefined, Float64Array>(Float64Array, image => image.focusScore ?? 0)

export function selectFinStatistics(state: RootState): FinStatistics {
  // The image count, the viewed count and both columns come from this one collection, so the
  // numbers belong to the same set of photographs.
  const images = selectImagesById(state)
  const project = selectImagesProject(state)
  return statistics(
    images.ids.length,
    viewedCount(images.ids, selectProjectUi(state, project?.id)?.imageIdsViewed ?? nobody),
    rated(images, undefined),
    focusScores(images, undefined),
    project && areScenesReady(project) ? selectAllScenes(state) : null,
  )
}
/**
 * One shared object instead of a new one per call, because a fresh empty object would be a
 * different argument for the memoized viewedCount each time.
 */
const nobody: IdSet = {}

/** Leaves out deleted images, which are still in the list of viewed ones. */
const viewedCount = memoize(
  (ids: Records<Asset>['ids'], viewed: IdSet) => idsOf(viewed).filter(id => placeOf({ ids }, id) !== undefined).length,
)

/**
 * Null scenes give 0 for both scene numbers, and an empty shoot gives an average of 0 instead of
 * NaN. The returned object goes straight to useSelector and to an effect in FinView, where a new
 * identity restarts the timer.
 */
const statistics = memoize(
  (
    imagesCount: number,
    imagesViewedCount: number,
    rated: Uint8Array,
    focus: Float64Array,
    scenes: SceneList | null,
  ): FinStatistics => ({
    imagesCount,
    imagesViewedCount,
    imagesRatedCount: sum(rated),
    scenesCount: scenes?.length ?? 0,
    scenesRatedCount: scenes ? ratedScenes(scenes, rated) : 0,
    averageFocusScore: imagesCount ? sum(focus) / imagesCount : 0,
  }),
)

const sum = (values: Uint8Array | Float64Array): number => {
  let total = 0
  for (const value of values) total += value
  return total
}

/**
 * Scene number n covers the places from starts[n] up to, but not including, starts[n + 1]. With
 * starts 0, 2, 3, the first scene has two images and the second has one. A scene counts once, as
 * soon as one of its images is rated; subarray looks at the range without copying it.
 */
function ratedScenes({ length, starts, order }: SceneList, rated: Uint8Array): number {
  let count = 0
  for (let scene = 0; scene < length; scene++)
    if (order.places.subarray(starts[scene], starts[scene + 1]).some(place => rated[place] === 1)) count++
  return count
}
