// Measures how long the page's model takes for 50,000 images, with everything up to date that a view shows: the visible
// list, its order, the position of the active image, ranking and counts. On a busy machine, only compare the fastest
// times.

import { configureAppStore } from '../../src/app/store.ts'
import { noShootHighlights } from '../../src/assessments/model/highlights.ts'
import { selectRankNewImages } from '../../src/assessments/select/ranking.ts'
import { projectActivated } from '../../src/core/actions.ts'
import { allPlaces } from '../../src/core/columns.ts'
import type { RootState } from '../../src/core/store.ts'
import { flagsChanged } from '../../src/core/surroundings.ts'
import {
  selectCameraFilterOptions,
  selectDateFilterOptions,
  selectFilterValueCounts,
  selectFirstPassAssessedCount,
  selectFirstPassPlusAssessedCount,
  selectFocusScoreCounts,
  selectLensFilterOptions,
  selectToolbarFilterTypes,
} from '../../src/filters/counts.ts'
import { derivedSceneUpdates } from '../../src/filters/rerank.ts'
import { selectStatusBarIndices } from '../../src/filters/scenes.ts'
import {
  selectActiveImageIndex,
  selectDisplayedImageIds,
  selectDisplayedImages,
  selectImageIndexRanges,
} from '../../src/filters/select.ts'
import { idsAtPositions, selectSelectedPositions } from '../../src/filters/selection.ts'
import {
  filterValueAdded,
  imageAttributesUpdated,
  imagesFetched,
  imagesMetadataChanged,
} from '../../src/images/images.ts'
import type { Asset } from '../../src/images/model/image.ts'
import { selectImage } from '../../src/images/select.ts'
import { setActiveImageId, setSelectedImageIds } from '../../src/images/viewer.ts'
import { projectsFetched, stackAllDuplicates } from '../../src/projects/state.ts'
import { countChosen, selectImagesToShip, selectRawCount } from '../../src/ship/images.ts'
import { growSelection } from '../../src/viewer/model/growSelection.ts'
import { madeUpProject, randomNumbers } from '../../test/madeUpProject.ts'

const COUNT = Number(process.argv[2] ?? 50_000)
const random = randomNumbers(1) // gives the same changes each time
const { project, assets } = madeUpProject(COUNT)
const store = configureAppStore()
const { dispatch, getState } = store
dispatch(flagsChanged({ duplicateDetection: { enabled: true }, zudav2Oviv: { enabled: true } }))
dispatch(projectsFetched({ projects: [project] }))
dispatch(stackAllDuplicates({ projectId: project.id }))

console.log(`${COUNT.toLocaleString('en')} images; ms\n\n  fastest   median`)

measure('opening, from the parsed document', 5, () => {
  dispatch(projectActivated({ id: 'another' }))
  dispatch(projectActivated({ id: project.id }))
  return () => dispatch(imagesFetched({ projectId: project.id, images: assets, rank: selectRankNewImages(getState()) }))
})
measure('reading anew, where nothing has changed', 5, () => () => {
  dispatch(imagesFetched({ projectId: project.id, images: assets, rank: selectRankNewImages(getState()) }))
})
const ids = assets.data.map(({ id }) => id)
const anyId = () => ids[Math.floor(random() * ids.length)]!
const anyFinding = (): Partial<Asset> => ({
  status: 7,
  focusScore: 1 + Math.floor(random() * 9),
  _debug_image_assessment_score_red: random() * 3,
})
const nothingWaiting = { pending: new Map(), pendingOfScene: () => [] }
const rate = () => {
  const id = anyId()
  const update = [{ id, rating: (((selectImage(getState(), id)?.rating ?? 0) % 5) + 1) as 1 }]
  return () => dispatch(imagesMetadataChanged({ update, trigger: 'key_press' }))
}

measure('a rating', 200, rate)
let index = 0
measure('the next visible image', 200, () => () => {
  const value = selectDisplayedImages(getState()).idAt(index++)!
  dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))
})
measure('1,000 engine updates, their scenes ranked anew', 30, () => {
  const start = Math.floor(random() * (ids.length - 1000))
  const found = new Map(ids.slice(start, start + 1000).map(id => [id, anyFinding()]))
  return () => {
    const ranks = derivedSceneUpdates(getState(), found, nothingWaiting)
    for (const { id, attributesToUpdate } of ranks) Object.assign(found.get(id) ?? {}, attributesToUpdate)
    dispatch(imageAttributesUpdated([...found].map(([id, attributesToUpdate]) => ({ id, attributesToUpdate }))))
  }
})
let found = 0
measure('two scenes found while the shoot is read', 100, () => {
  const start = Math.floor(random() * (ids.length - 20))
  const scenes = [0, 10].map(from => ids.slice(start + from, start + from + 10))
  const changes = new Map<string, Partial<Asset>>()
  for (const scene of scenes) {
    found++
    for (const id of scene) changes.set(id, { ...anyFinding(), sceneId: `found ${found}` })
  }
  return () => {
    const updates = [...changes].map(([id, attributesToUpdate]) => ({ id, attributesToUpdate }))
    dispatch(imageAttributesUpdated([...updates, ...derivedSceneUpdates(getState(), changes, nothingWaiting)]))
  }
})
measure('select all and rate', 20, () => {
  const rating = (1 + Math.floor(random() * 5)) as 1
  return () =>
    dispatch(
      imagesMetadataChanged({
        update: selectDisplayedImageIds(getState()).map(id => ({ id, rating })),
        trigger: 'key_press',
      }),
    )
})
const steps = ['SELECT_PREVIOUS_IMAGE', 'SELECT_NEXT_IMAGE'] as const
let step = 0
dispatch(setSelectedImageIds({ value: idsAtPositions(getState(), allPlaces(COUNT - 1000)) }))
measure('one more or less of nearly all selected', 200, () => () => {
  const count = selectDisplayedImages(getState()).length
  const selected = selectSelectedPositions(getState())
  const next = growSelection(steps[step++ % 2]!, selected, 0, { count, columns: 0 })
  dispatch(setSelectedImageIds({ value: idsAtPositions(getState(), next) }))
})
dispatch(imagesMetadataChanged({ update: ids.map((id, at) => ({ id, rating: ((at % 5) + 1) as 1 })) }))
for (const rating of [3, 4, 5]) dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: rating }))
measure('a rating, under a filter for ratings', 200, rate)
let clicks = 0
for (const shipFilterMethod of ['any', 'all'] as const)
  measure(`a click on a filter of the ship form, "${shipFilterMethod}"`, 50, () => {
    const param = [[5], [4, 5], [3, 4, 5], [4]][clicks++ % 4]!
    const filters = { SHOW_BY_RATING: { type: 'SHOW_BY_RATING', param } }
    return () => {
      const images = selectImagesToShip(getState(), { imageSelectionMode: 'filters', filters, shipFilterMethod })
      selectRawCount(getState(), images)
      if (shipFilterMethod === 'all') countChosen(images, noShootHighlights, false)
    }
  })

function measure(what: string, times: number, prepare: () => () => unknown): void {
  const taken: number[] = []
  for (let time = 0; time < times; time++) {
    const change = prepare()
    const start = performance.now()
    change()
    readAll(getState())
    taken.push(performance.now() - start)
  }
  taken.sort((a, b) => a - b)
  const [fastest, median] = [taken[0]!, taken[times >> 1]!].map(time => time.toFixed(2).padStart(9))
  console.log(`${fastest}${median}  ${what}`)
}

function readAll(state: RootState): void {
  selectDisplayedImages(state).at(0)
  selectActiveImageIndex(state)
  selectStatusBarIndices(state)
  selectImageIndexRanges(state)
  selectFilterValueCounts(state)
  selectFocusScoreCounts(state)
  selectToolbarFilterTypes(state)
  selectFirstPassAssessedCount(state)
  selectFirstPassPlusAssessedCount(state)
  selectCameraFilterOptions(state)
  selectDateFilterOptions(state)
  selectLensFilterOptions(state)
}
