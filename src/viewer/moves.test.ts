import { expect, test, vi } from 'vitest'
import { type SmallImage, smallDocument } from '../../test/smallProject.ts'
import { appStore } from '../app/store.ts'
import { projectActivated } from '../core/actions.ts'
import { finishNow } from '../core/afterPaint.ts'
import { routes } from '../core/routes.ts'
import { flagsChanged, routeChanged } from '../core/surroundings.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../filters/select.ts'
import { filterValueAdded, imagesFetched, setSortOption } from '../images/images.ts'
import type { SortKey } from '../images/model/sort.ts'
import { selectFinElementSelected, selectImage } from '../images/select.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { ProjectStatus } from '../projects/model/project.ts'
import { projectsFetched, stackAllDuplicates, unstackAllDuplicates } from '../projects/state.ts'
import { isLastImageOfScene, type NavigationTarget } from './model/navigation.ts'
import { moveTo, showEnd } from './moves.ts'
import { imageUpdates } from './workflows/engineFindings.ts'

vi.stubGlobal('fetch', async () => Response.json({}))
const { dispatch, getState } = appStore

function openShoot(images: Record<string, SmallImage>, status = 0): void {
  const projectId = crypto.randomUUID()
  dispatch(projectsFetched({ projects: [{ id: projectId, status } as never] }))
  dispatch(projectActivated({ id: projectId }))
  dispatch(imagesFetched({ projectId, images: smallDocument(images) }))
}
function open(between: SmallImage, active: string): void {
  openShoot({ a: { scene: '1' }, b: between, c: { scene: '3' } })
  dispatch(setActiveImageId({ value: active, trigger: 'click', navigationType: 'adhoc' }))
}
const [seen, unseen, withoutPicture]: SmallImage[] = [{ picture: 1 }, { status: 1 }, { picture: 0 }]

test.each<[string, between: SmallImage, told: string | undefined, expected: string]>([
  ['stop before a photograph that is not analysed yet', unseen!, undefined, 'c'],
  ['stop before a photograph whose scene is not complete yet', seen!, undefined, 'c'],
  ['go to a scene that was just reported', seen!, '2', 'b'],
  ['skip a photograph that has no picture', withoutPicture!, undefined, 'a'],
])('while a shoot is read, the scene keys %s', (_, between, told, expected) => {
  open(between, 'c')
  if (told) imageUpdates.queue({ id: 'b', attributesToUpdate: { sceneId: told } })
  moveTo('PREVIOUS_SCENE')
  finishNow()
  expect(getState().viewer.activeImageId).toBe(expected)
})

test.each<[string, NavigationTarget, between: SmallImage, told: string | undefined, expected: string]>([
  ['a step does not skip scenes that are still to come', 'NEXT_IMAGE', seen!, undefined, 'a'],
  ['a step to the next scene does not either', 'NEXT_SCENE', unseen!, undefined, 'a'],
  ['a step goes to a scene that was just reported', 'NEXT_IMAGE', seen!, '2', 'b'],
  ['a photograph without a picture is skipped', 'NEXT_IMAGE', withoutPicture!, undefined, 'c'],
  ['the last photograph can be reached directly', 'LAST_IMAGE', seen!, undefined, 'c'],
])('in the scenes view, while a shoot is read, %s', (_, target, between, told, expected) => {
  dispatch(routeChanged(routes.projectOpenScenesView))
  open(between, 'a')
  if (told) imageUpdates.queue({ id: 'b', attributesToUpdate: { sceneId: told } })
  moveTo(target)
  finishNow()
  expect(getState().viewer.activeImageId).toBe(expected)
})

test.each<[NavigationTarget, expected: string]>([
  ['NEXT_IMAGE', 'b'],
  ['LAST_IMAGE', 'c'],
])('before the scenes view has a scene to show, %s leads to a photograph', (target, expected) => {
  dispatch(routeChanged(routes.projectOpenScenesView))
  openShoot({ a: unseen!, b: unseen!, c: unseen! })
  dispatch(setActiveImageId({ value: 'a', trigger: 'click', navigationType: 'adhoc' }))
  moveTo(target)
  finishNow()
  expect(getState().viewer.activeImageId).toBe(expected)
})

const lastScene = { a: 1, b: 3, c: 5 }
test.each<[string, hours: Record<string, number>, NavigationTarget, expected: string, SortKey?]>([
  ['↓ leads to the first of them', { ...lastScene, d: 6, e: 7 }, 'NEXT_IMAGE', 'd'],
  ['→ does, too, if they continue the last scene', { ...lastScene, d: 6, e: 7 }, 'NEXT_SCENE', 'd'],
  ['↑ leads back', { ...lastScene, d: 6, e: 7 }, 'PREVIOUS_IMAGE', 'c'],
  ['← leads back to the start of the last scene', { ...lastScene, d: 6 }, 'PREVIOUS_SCENE', 'a'],
  ['the last one can be reached directly', { ...lastScene, d: 6, e: 7 }, 'LAST_IMAGE', 'e'],
  ['↓ leads to them although others were deleted', { a: 1, d: 6 }, 'NEXT_IMAGE', 'd'],
  ['↓ leads to one that comes before others of the last scene', { ...lastScene, d: 4 }, 'NEXT_IMAGE', 'd'],
  ['↑ leads back if they were taken before', { ...lastScene, d: 2 }, 'PREVIOUS_IMAGE', 'c'],
  ['↑ leads back in another order', lastScene, 'PREVIOUS_IMAGE', 'a', 'captureTimeReverse'],
])('when photographs arrive after the end was reached, %s', (_, hours, target, expected, order = 'captureTime') => {
  const taken = (hours: Record<string, number>) =>
    Object.fromEntries(
      Object.entries(hours).map(([id, hour]) => [id, { scene: '1', capture_time: `2026-01-01T0${hour}:00:00` }]),
    )
  dispatch(routeChanged(routes.projectOpenLoupeView))
  openShoot(taken(lastScene), ProjectStatus.MetadataRead)
  dispatch(setSortOption('captureTime'))
  showEnd()
  dispatch(imagesFetched({ projectId: getState().images.projectId!, images: smallDocument(taken(hours)) }))
  dispatch(setSortOption(order))
  moveTo(target)
  finishNow()
  expect(getState().viewer.activeImageId).toBe(expected)
})

test('at the end, after all stacks were expanded, ↑ leads to the last photograph of the last one', () => {
  dispatch(routeChanged(routes.projectOpenLoupeView))
  dispatch(flagsChanged({ duplicateDetection: { enabled: true } }))
  openShoot({ a: {}, b: { stack: 's' }, c: { stack: 's' } }, ProjectStatus.MetadataRead)
  const projectId = getState().images.projectId!
  dispatch(setSortOption('filename'))
  dispatch(stackAllDuplicates({ projectId }))
  showEnd()
  dispatch(unstackAllDuplicates({ projectId }))
  moveTo('PREVIOUS_IMAGE')
  finishNow()
  expect(getState().viewer.activeImageId).toBe('c')
})

test('at the end, → leads nowhere if a filter shows nothing', () => {
  dispatch(routeChanged(routes.projectOpenLoupeView))
  openShoot({ a: {}, b: {}, c: {} }, ProjectStatus.MetadataRead)
  showEnd()
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 5 }))
  selectImage(getState(), 'a') // views do this, too, and the store remembers where it was
  moveTo('NEXT_SCENE')
  expect(selectFinElementSelected(getState())).toBe(true)
})

const orders: SortKey[] = ['filename', 'captureTime', 'captureTimeReverse', 'sceneRank']
const views = [routes.projectOpenLoupeView, routes.projectOpenScenesView]
test.each(views.flatMap(view => orders.map(order => [view, order] as const)))(
  'in %s, sorted by %s, ↓ through each scene and → after it show all photographs of two cameras',
  (view, order) => {
    const scenes = { b: '2', a: '1', d: '2', c: '1', g: '2', e: '3', f: '1' }
    const images = Object.entries(scenes).map(([id, scene], hour) => {
      return [id, { scene, capture_time: `2026-01-01T0${hour}:00:00` }]
    })
    dispatch(routeChanged(view))
    openShoot(Object.fromEntries(images), ProjectStatus.MetadataRead)
    dispatch(setSortOption(order))
    expect(walk().toSorted()).toEqual(Object.keys(scenes).toSorted())
  },
)

/** Presses ↓ to the last photograph of each scene, and then →. Returns all photographs that were shown. */
function walk(): string[] {
  const seen: string[] = []
  moveTo('FIRST_IMAGE')
  finishNow()
  while (!selectFinElementSelected(getState())) {
    const images = selectDisplayedImages(getState())
    const index = selectActiveImageIndex(getState())!
    seen.push(images.idAt(index)!)
    moveTo(isLastImageOfScene(index, images) ? 'NEXT_SCENE' : 'NEXT_IMAGE')
    finishNow()
  }
  return seen
}
