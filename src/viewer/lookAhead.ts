import { heldKey, onceReleased } from '../core/heldKey.ts'
import type { RecordList } from '../core/records.ts'
import { appStore } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { lastNavigationType } from '../images/navigation.ts'
import { previews, stage, thumbnails } from '../pictures/stage.ts'
import {
  selectAddStyle,
  selectAddStyleForLargePicture,
  selectAddStyleForThumbnails,
  selectIsHoveringStyle,
} from '../styles/select.ts'
import {
  decodeOrder,
  directionOf,
  listOrder,
  passingOrder,
  type Span,
  sceneNeighbours,
  stepIndices,
  thumbnailOrder,
} from './model/decodeWindows.ts'

const prefetchWindow = { ahead: 16, behind: 8 }
/** How many thumbnails to prepare if there is enough memory. */
const thumbnailDepth = { ahead: 1000, behind: 300 }
/** While a key is held, this many thumbnails must be ready before larger pictures are made. */
const thumbnailLead = 16
/** Time between the steps of a held key, until it has been measured. */
const STEP_MS = 150
/**
 * Shortest time between two updates of the thumbnails to prepare. The list is too long to build at every step of a held
 * key.
 */
const THUMBNAILS_MS = 50
/**
 * Time after a step until work begins that would delay the next one: distant thumbnails, and the large picture in the
 * grid.
 */
const REST_MS = 150

let shown: RecordList<Asset> | null = null
let project: string | null | undefined
let at: number | null = null
let before: number | null = null
let steppedAt = 0
let stepMs = STEP_MS
/** Positions that the lists show or soon will, the most urgent first. */
let listed: readonly number[] = []
let listStart = 0
/** Whether the view shows only thumbnails and no large picture. */
let hasOnlyThumbnails = false
let thumbnailsDue: ReturnType<typeof setTimeout> | undefined
let thumbnailsAt = Number.NEGATIVE_INFINITY
let resting: ReturnType<typeof setTimeout> | undefined

/** Prepares the pictures that the photographer reaches next. Returns a function that cancels it. */
export function lookAhead(images: RecordList<Asset>, index: number): () => void {
  hasOnlyThumbnails = false
  noteStep(images, index)
  if (heldKey.isHurried) stage.prepare(passing(images, index), { passing: true })
  return onceReleased(() => {
    const [active, ...others] = decodeOrder(index, before, images.length, prefetchWindow)
    const scenes = lastNavigationType() === 'between_scenes' ? sceneNeighbours(images, index, before) : []
    // While a preset is tried out, only the active picture matters.
    const isTrying = selectIsHoveringStyle(appStore.getState())
    const next = isTrying ? [] : [...new Set([...scenes, ...others])].filter(place => place !== active)
    stage.prepare([...activeAt(images, active!), ...imagesAt(images, next)])
  })
}

/**
 * Does the same for the grid, which shows only thumbnails. Once the photographer stays at one, its large picture is
 * prepared.
 */
export function lookAheadInGrid(images: RecordList<Asset>, index: number | null): () => void {
  hasOnlyThumbnails = true
  noteStep(images, index ?? 0)
  const staying = setTimeout(() => stage.prepare(index === null ? [] : activeAt(images, index)), REST_MS)
  return () => clearTimeout(staying)
}

function noteStep(images: RecordList<Asset>, index: number): void {
  const now = performance.now()
  const { projectId } = appStore.getState().images
  if (projectId !== project) at = null // in another shoot, forward is the likely direction
  project = projectId
  if (index !== at) {
    before = at
    at = index
    stepMs = heldKey.isHurried ? Math.min(stepMs, (now - steppedAt) / Math.abs(index - (before ?? index))) : STEP_MS
    steppedAt = now
  }
  shown = images
  prepareThumbnails()
}

/**
 * Returns the photographs whose large pictures can be ready in time while a key is held. There are none while
 * thumbnails are missing, since those come first.
 */
function passing(images: RecordList<Asset>, index: number): Asset[] {
  const next = imagesAt(images, stepIndices(index, thumbnailLead, directionOf(index, before), images.length))
  if (!next.every(stage.isReady)) return []
  const lead = Math.ceil(previews.latency / stepMs) + 1
  return imagesAt(images, passingOrder(index, before, images.length, lead, prefetchWindow.ahead))
}

/** Tells which part of the photographs a list shows, so that their thumbnails are prepared. */
export function prepareThumbnailsInList(span: Span): void {
  prepareThumbnailsAt(listOrder(span, span.first < listStart ? -1 : 1))
  listStart = span.first
}

/** Does the same for a list that shows only some of the photographs. */
export function prepareThumbnailsAt(positions: readonly number[]): void {
  listed = positions
  prepareThumbnails()
}

/** Stops preparing pictures when no photographs are on the screen. The next view needs the engine. */
export function stopLookingAhead(): void {
  shown = null
  clearTimeout(thumbnailsDue)
  thumbnailsDue = undefined
  stage.prepare([])
  thumbnails.prepare([])
}

/** Prepares the thumbnails that are needed next, also after their style has changed. */
export function prepareThumbnails(): void {
  const wait = thumbnailsAt + THUMBNAILS_MS - performance.now()
  thumbnailsDue ??= setTimeout(() => {
    thumbnailsDue = undefined
    thumbnailsAt = performance.now()
    if (!shown || at === null) return
    const { order, exact } = thumbnailOrder(at, before, shown.length, listed, thumbnailDepth, hasOnlyThumbnails)
    const isTimeForAll =
      heldKey.isHurried || (performance.now() - steppedAt >= REST_MS && (hasOnlyThumbnails || !stage.isAwaiting))
    const addStyle = selectAddStyleForThumbnails(appStore.getState())
    thumbnails.prepare(imagesAt(shown, isTimeForAll ? order : order.slice(0, exact), addStyle), { exact })
    clearTimeout(resting)
    if (!isTimeForAll) resting = setTimeout(prepareThumbnails, REST_MS)
  }, wait)
}

const activeAt = (images: RecordList<Asset>, index: number): Asset[] =>
  imagesAt(images, [index], selectAddStyleForLargePicture(appStore.getState()))
const imagesAt = (
  images: RecordList<Asset>,
  order: number[],
  addStyle = selectAddStyle(appStore.getState()),
): Asset[] => order.map(place => images.at(place)).flatMap(image => (image ? addStyle(image) : []))
