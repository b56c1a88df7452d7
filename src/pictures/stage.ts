import { pictures as addresses } from '../../platform/engine/contract.ts'
import { appendStyleQuery, quorrinBaseUrl, quorrinPreviewUrl } from '../clients/engine/address.ts'
import { debugTools } from '../core/actionLog.ts'
import type { Rect, Size } from '../core/geometry.ts'
import { appStore } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { CloseLook, isSeen } from './closeLook.ts'
import type { Picture } from './decode.worker.ts'
import { countScreen, type PictureOf } from './imageCacheKey.ts'
import { fitRect, type LoadedImage, type View, visiblePart } from './model/view.ts'
import { type Need, Pictures } from './pictures.ts'
import { Sharpener } from './sharpener.ts'
import * as sheets from './sheets.ts'

export type { View }

/** How long a former picture may stay as it is when nothing of the new one is there, however many are passed meanwhile. */
const HOLD_MS = 120
/** So long after a step, the next photograph is drawn where nobody sees it: its key only has to uncover it. */
const AHEAD_MS = 30

const projectId = () => appStore.getState().images.projectId ?? ''
const marks: Record<Need, string> = { active: '&_active=true', soon: '', ahead: '&_ahead=true' }
/** The number keeps the browser from answering with an older picture. */
function ask(address: string, { resolutionKey, styleId, modelId }: PictureOf, need: Need): string {
  const asked = `${address}${address.includes('?') ? '&' : '?'}timestamp=${resolutionKey}${marks[need]}`
  return styleId ? appendStyleQuery(asked, styleId, modelId) : asked
}

export const previews = new Pictures(
  (image, need) => ask(quorrinPreviewUrl + addresses.preview(projectId(), image.id), image, need),
  { threads: 2, jobsEach: 2, most: 40 },
)
export const thumbnails = new Pictures((image, need) => ask(quorrinBaseUrl + addresses.thumb(image.id), image, need), {
  threads: 1,
  jobsEach: 12,
  most: 2000,
})
thumbnails.resize({ width: 256, height: 256 })
const full = (image: PictureOf, need: Need) =>
  ask(quorrinPreviewUrl + addresses.full(projectId(), image.id), image, need)
/** Faces beside the photograph, and on several side by side. Nobody may ever want them: their threads come with the first wish. */
const drawCloseUps = () =>
  new Pictures((image, need) => ask(quorrinPreviewUrl + addresses.preview(projectId(), image.id), image, need), {
    threads: 0,
    jobsEach: 2,
    most: 30,
  })
/** What stands in the grid, at the size of its cells. */
export const cellPictures = new Pictures(
  image => ask(quorrinPreviewUrl + addresses.preview(projectId(), image.id), image, 'soon'),
  { threads: 0, jobsEach: 2, most: 100 },
)
export const closeUps = drawCloseUps()
export const surveyedCloseUps = drawCloseUps()
/** Parts of photographs in their own pixels, for views that move several of them. */
export const sharpParts = new Pictures(full, { threads: 0, jobsEach: 1, most: 13 })
sharpParts.resize('own')
const closeLook = new CloseLook(full)
const sharpener = new Sharpener(full)

/**
 * The large picture. A key press calls `show` before anything else happens: what lies ready is drawn at once; else its
 * thumbnail, enlarged, until the full one arrives. There is never an empty moment between two pictures.
 */
export const stage = {
  /** Draws in this place until it is given back; then the former one has the picture again. */
  attach,
  show,
  /** The same for what the store tells; it hears back what can be seen. */
  follow,
  /** Another look at the same photograph, and at those that follow. Null: as large as it fits. */
  setView,
  /**
   * What stands beside the place is about to go or to come, and the place to become so much wider: until it does, the
   * photograph lies where it will lie then. The picture needs not wait for the page, and does not jump when that follows.
   */
  expectRoom,
  /** The colour around the picture. */
  setGround,
  /** While it is set, the place may change its size: pictures are made for the last one. */
  holdRoom(isHeld: boolean): void {
    isRoomHeld = isHeld
    measure()
  },
  /** What must lie ready, most wanted first; `passing`: while a key is held, nobody looks closely. */
  prepare,
  /** What somebody may come back to: it is the last to go. */
  keep: (imageIds: Iterable<string>): void => previews.keep(imageIds),
  /** Gives back the memory of decoded pictures that no view shows: no shoot is open. */
  release(): void {
    for (const pictures of all) pictures.release()
  },
  /** What the machine has for decoded pictures. */
  allow({ bytes, loads = 0 }: { bytes: number; loads?: number }): void {
    const all = [...shares.values()].reduce((sum, share) => sum + share, 0)
    for (const [pictures, share] of shares) pictures.allow({ bytes: (bytes * share) / all })
    previews.allow({ loads })
  },
  /** What decoded pictures take. */
  get bytes(): number {
    return all.reduce((sum, pictures) => sum + pictures.bytes, 0)
  },
  /** Has all pictures made anew, for a screen that shows colours in another way; the former ones stand in. */
  recolour(): void {
    countScreen()
    stage.retry()
    redraw()
  },
  /** Asks again for what failed, after the engine came back. */
  retry(): void {
    for (const pictures of all) pictures.retry()
  },
  /** Calls back when `loaded` or `room` may have changed other than by `show`. */
  onChange(listener: () => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  get shown(): string | null {
    return shown?.id ?? null
  },
  /** Whether any view shows it. */
  get isSeen(): boolean {
    return !!place
  },
  /** Whether there is something to show of this photograph, or will never be: what gives no thumbnail has no picture. */
  isReady: (image: Asset): boolean => previews.has(image.id) || thumbnails.has(image.id) || thumbnails.hasFailed(image),
  /** Whether a better picture of the photograph on the screen is on its way, or the first. */
  get isAwaiting(): boolean {
    return loaded ? loaded.awaitsBetter : !!shown && !previews.hasFailed(shown)
  },
  /** Whether the photograph on the screen is still to be shown in its style. */
  get isAwaitingStyle(): boolean {
    const wanted: PictureOf | null = shown
    if (!wanted?.styleId || previews.hasStyleOf(wanted)) return false // perhaps in another size
    return !previews.get(wanted) && !previews.hasFailed(wanted)
  },
  /** What can be seen now. */
  get loaded(): LoadedImage | null {
    return loaded
  },
  /** In layout pixels. */
  get room(): Size {
    return inLayout(size)
  },
}

const { isBenchmarkTest } = tessaryApi.environment
/** How they divide the memory that the machine has for them. */
const shares = new Map<Pictures, number>([
  [previews, 9],
  [thumbnails, 2],
  [sharpener.pictures, 2],
  ...closeLook.all.map(pictures => [pictures, 2] as const),
  [cellPictures, 1],
  [closeUps, 1],
  [surveyedCloseUps, 1],
  [sharpParts, 1],
])
const all = [...shares.keys()]
const listeners = new Set<() => void>()
const places: HTMLElement[] = []
let place: HTMLElement | undefined
/** Of the place, in pixels of the screen. */
let size: Size = { width: 0, height: 0 }
/** The one that it will have in a moment. */
let coming: Size | undefined
let isRoomHeld = false
/** Changes when the window moves to a screen with smaller or larger pixels: the size of the place stays, its pixels do not. */
let screenScale: MediaQueryList | undefined
let shown: Asset | null = null
let loaded: LoadedImage | null = null
let view: View | null = null
let next: Asset[] = []
let ground = ''
let veiling: ReturnType<typeof setTimeout> | undefined

/** What the canvas shows, if nothing is loaded of the photograph: the one before, its veil, or the empty ground. */
let remains: 'former' | 'veil' | 'ground' = 'ground'
debugTools.seen = () => loaded?.type ?? remains

for (const pictures of [previews, thumbnails, sharpener.pictures, ...closeLook.all])
  pictures.onChange(imageId => {
    if (next[1]?.id === imageId) drawAhead()
    const isBest = loaded?.imageId === imageId && !loaded.awaitsBetter && pictures !== sharpener.pictures
    if (shown?.id !== imageId || isBest) return
    redraw()
  })

// ------------------------------------------------------------------------------------------- what it is told

function attach(element: HTMLElement): () => void {
  places.push(element)
  const observer = new ResizeObserver(() => element === place && measure())
  observer.observe(element, { box: 'device-pixel-content-box' })
  drawIn(element)
  return () => {
    observer.disconnect()
    places.splice(places.indexOf(element), 1)
    if (element === place) drawIn(places.at(-1))
  }
}

function drawIn(element: HTMLElement | undefined): void {
  place = element
  size = { width: 0, height: 0 }
  sheets.spread()
  measure()
}

function measure(): void {
  if (!place) return
  screenScale?.removeEventListener('change', measure)
  screenScale = matchMedia(`(resolution: ${devicePixelRatio}dppx)`)
  screenScale.addEventListener('change', measure)
  const now = sizeOnScreen(place)
  if (!now.width || !now.height) return
  coming = undefined
  if (now.width !== size.width || now.height !== size.height) {
    size = now
    sheets.spread({ element: place, size })
    clear()
  }
  if (!isRoomHeld) previews.resize(size)
  sharpener.resize(size)
  redraw()
}

/** Its edges fall on whole pixels of the screen: a canvas of another size would be scaled once more, and blurred. */
function sizeOnScreen(element: HTMLElement, wider = 0): Size {
  const { left, top, right, bottom } = element.getBoundingClientRect()
  const onScreen = (edge: number) => Math.round(edge * devicePixelRatio)
  return { width: onScreen(right + wider) - onScreen(left), height: onScreen(bottom) - onScreen(top) }
}

/** Over the whole window nothing stands beside the place. */
function expectRoom(wider: number): void {
  coming = place && places.length === 1 ? sizeOnScreen(place, wider) : undefined
}

function show(image: Asset | null): void {
  shown = image
  draw()
}

function follow(image: Asset | null): void {
  shown = image
  redraw()
}

function setView(wanted: View | null): void {
  view = wanted
  redraw()
}

function setGround(colour: string): void {
  ground = colour
  draw()
}

function prepare(images: Asset[], { passing = false } = {}): void {
  next = passing ? [] : images
  previews.prepare(images)
  lookClosely()
  drawAhead()
}

function lookClosely(): void {
  sharpener.look(isMagnified ? [] : next, image => !!previews.get(image)?.isSoft)
  if (!isMagnified) closeLook.look([], seenOf)
  // else what follows the photograph on the screen is told in a moment
  else if (!next.length || loaded?.imageId === next[0]!.id) closeLook.look(next, seenOf)
}

/** The part of a photograph that the view in force shows. */
function seenOf(image: PictureOf): Rect | null {
  const known = previews.get(image)
  const room = roomNow()
  const place = known && view?.({ image: image as Asset, size: known.size, storedSize: known.storedSize, room })
  return place ? visiblePart(place, room) : null
}

// ------------------------------------------------------------------------------------------- drawing

/** The place on the canvas has more pixels than the preview. */
let isMagnified = false
let drawingAhead: ReturnType<typeof setTimeout> | undefined

function redraw(): void {
  draw()
  lookClosely()
  drawAhead()
  for (const listener of [...listeners]) listener()
}

function draw(): void {
  clearTimeout(drawingAhead)
  if (shown) previews.get(shown) // it is the last to go
  const drawing = shown && drawingOf(shown)
  if (!drawing) {
    loaded = null
    if (isBenchmarkTest && shown)
      clear('red') // a benchmark sees what was not ready
    else if (shown && !stage.isReady(shown)) veiling ??= setTimeout(veil, HOLD_MS)
    else clear()
    return
  }
  ;({ loaded, isMagnified } = drawing)
  remains = 'former'
  keepPicture()
  sheets.draw(drawing)
}

function drawAhead(): void {
  clearTimeout(drawingAhead)
  drawingAhead = setTimeout(() => {
    const image = next.find(({ id }) => id !== shown?.id)
    const drawing = image && drawingOf(image)
    if (drawing) sheets.drawBehind(drawing)
  }, AHEAD_MS)
}

/** What there is of a photograph, in the view in force. */
function drawingOf(image: Asset): (sheets.Drawing & { loaded: LoadedImage; isMagnified: boolean }) | null {
  const best = bestPicture(image)
  if (!best) return null
  const { picture, type } = best
  const { size, storedSize, rotation } = picture
  const room = roomNow()
  const place = view?.({ image, size, storedSize, room }) ?? null
  const isMagnified = !!place && place.width * devicePixelRatio > 1.05 * (previews.peek(image)?.bitmap.width ?? 0)
  const close = place && isMagnified ? closeLook.get(image) : null
  const isFull = !!close && isSeen(close, visiblePart(place!, room))
  const awaitsFull = isMagnified && !isFull && !closeLook.hasFailed(image)
  const awaitsPreview = type === 'thumb' || !previews.peek(image)
  const loaded: LoadedImage = {
    imageId: image.id,
    type: isFull ? 'full' : isMagnified && type === 'full' ? 'preview' : type,
    size,
    storedSize,
    rotation,
    awaitsBetter: awaitsFull || (awaitsPreview && !previews.hasFailed(image)),
  }
  const parts = isFull ? [] : [{ bitmap: picture.bitmap, place: place ?? fitRect(picture.bitmap, room) }]
  if (close) parts.push({ bitmap: close.bitmap, place: partOf(place!, close.part) })
  return { loaded, isMagnified, isEnlarged: !!place && place.width >= size.width, parts, ground }
}

function bestPicture(image: Asset): { picture: Picture; type: LoadedImage['type'] } | null {
  const sharp = sharpener.get(image)
  if (sharp) return { picture: sharp, type: 'full' }
  const preview = previews.peek(image)
  if (preview) return { picture: preview, type: 'preview' }
  if (isBenchmarkTest) return null
  const former = previews.standIn(image.id)
  if (former) return { picture: former, type: 'preview' }
  const thumbnail = thumbnails.get(image) ?? thumbnails.standIn(image.id)
  return thumbnail && { picture: thumbnail, type: 'thumb' }
}

function partOf({ x, y, width, height }: Rect, part: Rect = { x: 0, y: 0, width: 1, height: 1 }): Rect {
  return { x: x + part.x * width, y: y + part.y * height, width: part.width * width, height: part.height * height }
}

function veil(): void {
  remains = 'veil'
  sheets.veil(ground)
}

function clear(colour = ground): void {
  remains = 'ground'
  keepPicture()
  sheets.draw({ parts: [], ground: colour })
}

function keepPicture(): void {
  clearTimeout(veiling)
  veiling = undefined
}

const roomNow = (): Size => inLayout(coming ?? size)
const inLayout = ({ width, height }: Size): Size => ({
  width: width / devicePixelRatio,
  height: height / devicePixelRatio,
})
