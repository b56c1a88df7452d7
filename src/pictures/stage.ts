import { pictures as addresses } from '../../platform/engine/contract.ts'
import { appendStyleQuery, quorrinBaseUrl, quorrinPreviewUrl } from '../clients/engine/address.ts'
import { debugTools } from '../core/actionLog.ts'
import type { Rect, Size } from '../core/geometry.ts'
import { appStore } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { CloseLook, isSeen } from './closeLook.ts'
import type { Picture } from './decode.worker.ts'
import { fitRect, type LoadedPicture, type View, visiblePart } from './model/view.ts'
import { countScreen, type PictureOf } from './pictureKey.ts'
import { type Need, Pictures } from './pictures.ts'
import { Sharpener } from './sharpener.ts'
import { type Sheet, sheetFor } from './sheet.ts'

export type { View }

/** How long a former picture may stay as it is when nothing of the new one is there, however many are passed meanwhile. */
const HOLD_MS = 120
/** A pixel of the veiled picture covers so many of the canvas, each way. */
const BLUR = 48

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
  /** Draws on this canvas until it is given back; then the former one has the picture again. */
  attach,
  show,
  /** The same for what the store tells; it hears back what can be seen. */
  follow,
  /** Another look at the same photograph, and at those that follow. Null: as large as it fits. */
  setView,
  /** The colour around the picture. */
  setGround,
  /** While it is set, the canvas may change its size: pictures are made for the last one. */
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
    return !!canvas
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
  get loaded(): LoadedPicture | null {
    return loaded
  },
  /** In layout pixels. */
  get room(): Size {
    return roomOf(canvas)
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
const canvases: HTMLCanvasElement[] = []
let canvas: HTMLCanvasElement | undefined
let isRoomHeld = false
let sheet: Sheet | null = null
/** Changes when the window moves to a screen with smaller or larger pixels: the size of the canvas stays, its pixels do not. */
let screenScale: MediaQueryList | undefined
let shown: Asset | null = null
let loaded: LoadedPicture | null = null
let view: View | null = null
let next: Asset[] = []
let ground = ''
let veiling: ReturnType<typeof setTimeout> | undefined

/** What the canvas shows, if nothing is loaded of the photograph: the one before, its veil, or the empty ground. */
let remains: 'former' | 'veil' | 'ground' = 'ground'
debugTools.seen = () => loaded?.type ?? remains

for (const pictures of [previews, thumbnails, sharpener.pictures, ...closeLook.all])
  pictures.onChange(imageId => {
    const isBest = loaded?.imageId === imageId && !loaded.awaitsBetter && pictures !== sharpener.pictures
    if (shown?.id !== imageId || isBest) return
    redraw()
  })

// ------------------------------------------------------------------------------------------- what it is told

function attach(element: HTMLCanvasElement): () => void {
  canvases.push(element)
  const observer = new ResizeObserver(() => element === canvas && measure())
  observer.observe(element, { box: 'device-pixel-content-box' })
  drawOn(element)
  return () => {
    observer.disconnect()
    canvases.splice(canvases.indexOf(element), 1)
    if (element === canvas) drawOn(canvases.at(-1))
  }
}

function drawOn(element: HTMLCanvasElement | undefined): void {
  canvas = element
  clear() // it may have been used before, for another photograph
  measure()
}

function measure(): void {
  if (!canvas) return
  screenScale?.removeEventListener('change', measure)
  screenScale = matchMedia(`(resolution: ${devicePixelRatio}dppx)`)
  screenScale.addEventListener('change', measure)
  const size = sizeOnScreen(canvas)
  if (!size.width || !size.height) return
  if (canvas.width !== size.width || canvas.height !== size.height) {
    Object.assign(canvas, size) // turns the canvas black
    clear()
  }
  if (!isRoomHeld) previews.resize(size)
  sharpener.resize(size)
  redraw()
}

/** Its edges fall on whole pixels of the screen: a canvas of another size would be scaled once more, and blurred. */
export function sizeOnScreen(element: HTMLElement): Size {
  const { left, top, right, bottom } = element.getBoundingClientRect()
  const onScreen = (edge: number) => Math.round(edge * devicePixelRatio)
  return { width: onScreen(right) - onScreen(left), height: onScreen(bottom) - onScreen(top) }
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
  const room = roomOf(canvas)
  const place = known && view?.({ image: image as Asset, size: known.size, storedSize: known.storedSize, room })
  return place ? visiblePart(place, room) : null
}

// ------------------------------------------------------------------------------------------- drawing

/** The place on the canvas has more pixels than the preview. */
let isMagnified = false

function redraw(): void {
  draw()
  lookClosely()
  for (const listener of [...listeners]) listener()
}

function draw(): void {
  const best = shown && bestPicture(shown)
  if (!best) {
    loaded = null
    if (isBenchmarkTest && shown)
      clear('red') // a benchmark sees what was not ready
    else if (shown && !stage.isReady(shown)) veiling ??= setTimeout(veil, HOLD_MS)
    else clear()
    return
  }
  const { picture, type } = best
  const { size, storedSize, rotation } = picture
  const room = roomOf(canvas)
  const place = view?.({ image: shown!, size, storedSize, room }) ?? null
  isMagnified = !!place && place.width * devicePixelRatio > 1.05 * (previews.get(shown!)?.bitmap.width ?? 0)
  chooseSheet(!!place && place.width >= size.width)
  const close = place && isMagnified ? closeLook.get(shown!) : null
  const isFull = !!close && isSeen(close, visiblePart(place!, room))
  const awaitsFull = isMagnified && !isFull && !closeLook.hasFailed(shown!)
  const awaitsPreview = type === 'thumb' || !previews.get(shown!)
  loaded = {
    imageId: shown!.id,
    type: isFull ? 'full' : isMagnified && type === 'full' ? 'preview' : type,
    size,
    storedSize,
    rotation,
    awaitsBetter: awaitsFull || (awaitsPreview && !previews.hasFailed(shown!)),
  }
  if (!isFull) paint(picture.bitmap, place ?? fitRect(picture.bitmap, room))
  if (close) paint(close.bitmap, partOf(place!, close.part), isFull)
}

function chooseSheet(isEnlarged: boolean): void {
  const next = canvas ? sheetFor(canvas, isEnlarged) : null
  if (next?.canvas !== sheet?.canvas || next?.density !== sheet?.density) painted = []
  sheet = next
}

function bestPicture(image: Asset): { picture: Picture; type: LoadedPicture['type'] } | null {
  const sharp = sharpener.get(image)
  if (sharp) return { picture: sharp, type: 'full' }
  const preview = previews.get(image)
  if (preview) return { picture: preview, type: 'preview' }
  if (isBenchmarkTest) return null
  const former = previews.standIn(image.id)
  if (former) return { picture: former, type: 'preview' }
  const thumbnail = thumbnails.get(image) ?? thumbnails.standIn(image.id)
  return thumbnail && { picture: thumbnail, type: 'thumb' }
}

/** `place`: in layout pixels. */
function paint(bitmap: ImageBitmap, place: Rect, isAlone = true): void {
  remains = 'former'
  keepPicture()
  if (!sheet) return
  const { context, density } = sheet
  const scale = (place.width * density) / bitmap.width
  const isExact = Math.abs(scale - 1) * Math.max(bitmap.width, bitmap.height) < 1.5 // scaled for this canvas already
  const width = isExact ? bitmap.width : Math.round(place.width * density)
  const height = isExact ? bitmap.height : Math.round(place.height * density)
  const left = Math.floor(place.x * density)
  const top = Math.floor(place.y * density)
  const picture = [bitmap, left, top, width, height, ground]
  const isThere = isAlone && picture.every((part, at) => part === painted[at])
  painted = isAlone ? picture : []
  if (isThere) return
  if (isAlone) paintGround(left, top, left + width, top + height)
  if (isExact) context.drawImage(bitmap, left, top)
  else context.drawImage(bitmap, left, top, width, height)
}

/** What the canvas shows: the browser takes a copy of all of it after the smallest stroke. */
let painted: unknown[] = []

/** All around the picture. */
function paintGround(left: number, top: number, right: number, bottom: number): void {
  if (!sheet) return
  const { canvas, context } = sheet
  context.fillStyle = ground
  if (top > 0) context.fillRect(0, 0, canvas.width, top)
  if (bottom < canvas.height) context.fillRect(0, bottom, canvas.width, canvas.height - bottom)
  if (left > 0) context.fillRect(0, top, left, bottom - top)
  if (right < canvas.width) context.fillRect(right, top, canvas.width - right, bottom - top)
}

function partOf({ x, y, width, height }: Rect, part: Rect = { x: 0, y: 0, width: 1, height: 1 }): Rect {
  return { x: x + part.x * width, y: y + part.y * height, width: part.width * width, height: part.height * height }
}

/** Nobody takes the former picture for the new one, and yet there is no empty moment: it is blurred, and fades. */
function veil(): void {
  if (!sheet) return
  const { canvas, context } = sheet
  remains = 'veil'
  painted = []
  const [width, height] = [canvas.width / BLUR, canvas.height / BLUR]
  context.drawImage(canvas, 0, 0, width, height)
  context.drawImage(canvas, 0, 0, width, height, 0, 0, canvas.width, canvas.height)
  context.globalAlpha = 0.5
  context.fillStyle = ground
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.globalAlpha = 1
}

function clear(colour = ground): void {
  remains = 'ground'
  painted = []
  keepPicture()
  chooseSheet(false)
  if (!sheet) return
  const { canvas, context } = sheet
  context.fillStyle = colour
  context.fillRect(0, 0, canvas.width, canvas.height)
}

function keepPicture(): void {
  clearTimeout(veiling)
  veiling = undefined
}

function roomOf(element: HTMLCanvasElement | undefined): Size {
  if (!element) return { width: 0, height: 0 }
  return { width: element.width / devicePixelRatio, height: element.height / devicePixelRatio }
}
