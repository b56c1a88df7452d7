import { heldKey, onceReleased } from '../core/heldKey.ts'
import type { RecordList } from '../core/records.ts'
import { appStore } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { lastNavigationType } from '../images/navigation.ts'
import { previews, stage, thumbnails } from '../pictures/stage.ts'
import { selectActiveInStyle, selectInStyle, selectIsHoveringStyle, selectThumbnailInStyle } from '../styles/select.ts'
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
/** As far as memory allows. */
const thumbnailDepth = { ahead: 1000, behind: 300 }
/** So many must lie ready before anything larger is made while a key is held. */
const thumbnailLead = 16
/** Between the steps of a held key, until it is known better. */
const STEP_MS = 150
/** The list of thumbnails is long: it is made anew between the steps of a held key, not with each. */
const THUMBNAILS_MS = 50
/** So long after a step comes what would hold up the next: thumbnails further on, and in the grid the large picture. */
const REST_MS = 150

let shown: RecordList<Asset> | null = null
let project: string | null | undefined
let at: number | null = null
let before: number | null = null
let steppedAt = 0
let stepMs = STEP_MS
/** What the lists show and soon will, the most wanted first. */
let listed: readonly number[] = []
let listStart = 0
/** There is no large picture, only small ones. */
let isOver = false
let thumbnailsDue: ReturnType<typeof setTimeout> | undefined
let thumbnailsAt = Number.NEGATIVE_INFINITY
let resting: ReturnType<typeof setTimeout> | undefined

/** Has the pictures made that the photographer reaches next. Gives what ends it. */
export function lookAhead(images: RecordList<Asset>, index: number): () => void {
  isOver = false
  noteStep(images, index)
  if (heldKey.isHurried) stage.prepare(passing(images, index), { passing: true })
  return onceReleased(() => {
    const [active, ...others] = decodeOrder(index, before, images.length, prefetchWindow)
    const scenes = lastNavigationType() === 'between_scenes' ? sceneNeighbours(images, index, before) : []
    // Whoever tries a preset waits for this one alone.
    const isTrying = selectIsHoveringStyle(appStore.getState())
    const next = isTrying ? [] : [...new Set([...scenes, ...others])].filter(place => place !== active)
    stage.prepare([...activeAt(images, active!), ...imagesAt(images, next)])
  })
}

/** The same for somebody who sees only small ones. The large picture of the photograph at which they stay lies ready. */
export function lookOver(images: RecordList<Asset>, index: number | null): () => void {
  isOver = true
  noteStep(images, index ?? 0)
  const staying = setTimeout(() => stage.prepare(index === null ? [] : activeAt(images, index)), REST_MS)
  return () => clearTimeout(staying)
}

function noteStep(images: RecordList<Asset>, index: number): void {
  const now = performance.now()
  const { projectId } = appStore.getState().images
  if (projectId !== project) at = null // a shoot is entered looking forwards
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

/** What a held key reaches in time. Large pictures take the machine from the small ones: where these are missing, none. */
function passing(images: RecordList<Asset>, index: number): Asset[] {
  const next = imagesAt(images, stepIndices(index, thumbnailLead, directionOf(index, before), images.length))
  if (!next.every(stage.isReady)) return []
  const lead = Math.ceil(previews.latency / stepMs) + 1
  return imagesAt(images, passingOrder(index, before, images.length, lead, prefetchWindow.ahead))
}

/** What a list of photographs shows. */
export function lookAtList(span: Span): void {
  lookAtThese(listOrder(span, span.first < listStart ? -1 : 1))
  listStart = span.first
}

/** The same where only some of them stand in the list. */
export function lookAtThese(positions: readonly number[]): void {
  listed = positions
  prepareThumbnails()
}

/** Nobody looks at photographs any more: whatever comes next needs the engine. */
export function lookAway(): void {
  shown = null
  clearTimeout(thumbnailsDue)
  thumbnailsDue = undefined
  stage.prepare([])
  thumbnails.prepare([])
}

/** Also when they are to be shown in another style. */
export function prepareThumbnails(): void {
  const wait = thumbnailsAt + THUMBNAILS_MS - performance.now()
  thumbnailsDue ??= setTimeout(() => {
    thumbnailsDue = undefined
    thumbnailsAt = performance.now()
    if (!shown || at === null) return
    const { order, exact } = thumbnailOrder(at, before, shown.length, listed, thumbnailDepth, isOver)
    const isTimeForAll =
      heldKey.isHurried || (performance.now() - steppedAt >= REST_MS && (isOver || !stage.isAwaiting))
    const inStyle = selectThumbnailInStyle(appStore.getState())
    thumbnails.prepare(imagesAt(shown, isTimeForAll ? order : order.slice(0, exact), inStyle), { exact })
    clearTimeout(resting)
    if (!isTimeForAll) resting = setTimeout(prepareThumbnails, REST_MS)
  }, wait)
}

const activeAt = (images: RecordList<Asset>, index: number): Asset[] =>
  imagesAt(images, [index], selectActiveInStyle(appStore.getState()))
const imagesAt = (images: RecordList<Asset>, order: number[], inStyle = selectInStyle(appStore.getState())): Asset[] =>
  order.map(place => images.at(place)).flatMap(image => (image ? inStyle(image) : []))
