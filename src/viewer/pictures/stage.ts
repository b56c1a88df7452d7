import { pictures as addresses } from '../../../platform/engine/contract.ts'
import { quorrinBaseUrl, quorrinPreviewUrl } from '../../clients/engine/address.ts'
import type { Rect, Size } from '../../core/geometry.ts'
import { appStore } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { fitRect, type View } from '../model/view.ts'
import type { LoadedPicture } from '../state.ts'
import type { Picture } from './decode.worker.ts'
import { type PictureOf, Pictures } from './pictures.ts'

export type { View }

/** How long a former picture may stay when nothing of the new one is there, however many are passed meanwhile. */
const HOLD_MS = 120

const projectId = () => appStore.getState().images.projectId ?? ''
/** The engine makes the picture on the screen first. The number keeps the browser from answering with an older one. */
const queryOf = ({ resolutionKey }: PictureOf, active: boolean) =>
  `?timestamp=${resolutionKey}${active ? '&_active=true' : ''}`

export const previews = new Pictures(
  (image, active) => `${quorrinPreviewUrl}${addresses.preview(projectId(), image.id)}${queryOf(image, active)}`,
  { threads: 3, jobsEach: 2, most: 40 },
)
export const thumbnails = new Pictures(
  ({ id, resolutionKey }) => `${quorrinBaseUrl}${addresses.thumb(id)}&timestamp=${resolutionKey}`,
  { threads: 1, jobsEach: 3, most: 2000 },
)
thumbnails.resize({ width: 256, height: 256 })
/** Each pixel of the photographs that somebody looks at closely: the active one and the next. */
const fullPictures = new Pictures(
  (image, active) => `${quorrinPreviewUrl}${addresses.full(projectId(), image.id)}${queryOf(image, active)}`,
  { threads: 1, jobsEach: 2, most: 2 },
)
fullPictures.resize('own')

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
  /** What must lie ready, most wanted first; `passing`: while a key is held, nobody looks closely. */
  prepare,
  /** Everything of the former project goes. */
  clear(): void {
    for (const pictures of all) pictures.clear()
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
const all = [previews, thumbnails, fullPictures]
const listeners = new Set<() => void>()
const canvases: HTMLCanvasElement[] = []
let canvas: HTMLCanvasElement | undefined
let context: CanvasRenderingContext2D | null = null
let shown: Asset | null = null
let loaded: LoadedPicture | null = null
let view: View | null = null
let next: Asset[] = []
let ground = ''
let clearing: ReturnType<typeof setTimeout> | undefined

for (const pictures of all)
  pictures.onChange(imageId => {
    if (shown?.id !== imageId || (loaded?.imageId === imageId && !loaded.awaitsBetter)) return
    redraw()
  })

// ------------------------------------------------------------------------------------------- what it is told

function attach(element: HTMLCanvasElement): () => void {
  canvases.push(element)
  const observer = new ResizeObserver(() => element === canvas && measure())
  observer.observe(element)
  drawOn(element)
  return () => {
    observer.disconnect()
    canvases.splice(canvases.indexOf(element), 1)
    if (element === canvas) drawOn(canvases.at(-1))
  }
}

function drawOn(element: HTMLCanvasElement | undefined): void {
  canvas = element
  context = element?.getContext('2d', { alpha: false }) ?? null
  if (element) measure()
}

function measure(): void {
  const { width, height } = canvas!.getBoundingClientRect()
  const size = { width: Math.round(width * devicePixelRatio), height: Math.round(height * devicePixelRatio) }
  if (!size.width || !size.height) return
  if (canvas!.width !== size.width || canvas!.height !== size.height) {
    Object.assign(canvas!, size) // turns the canvas black
    clear()
  }
  previews.resize(size)
  redraw()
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
  next = passing ? [] : images.slice(0, 2)
  previews.prepare(images)
  prepareFullPictures()
}

function prepareFullPictures(): void {
  fullPictures.prepare(view && loaded?.imageId === next[0]?.id && isMagnified ? next : [])
}

// ------------------------------------------------------------------------------------------- drawing

/** The place on the canvas has more pixels than the preview. */
let isMagnified = false

function redraw(): void {
  draw()
  prepareFullPictures()
  for (const listener of [...listeners]) listener()
}

function draw(): void {
  const best = shown && bestPicture(shown)
  if (!best) {
    loaded = null
    if (isBenchmarkTest && shown)
      clear('red') // a benchmark sees what was not ready
    else if (shown && !previews.hasFailed(shown)) clearing ??= setTimeout(() => clear(), HOLD_MS)
    else clear()
    return
  }
  const { picture, type } = best
  const { size, storedSize } = picture
  const room = roomOf(canvas)
  const place = view?.({ image: shown!, size, storedSize, room }) ?? null
  isMagnified = !!place && place.width * devicePixelRatio > 1.05 * (previews.get(shown!)?.bitmap.width ?? 0)
  const sharpest = (isMagnified && fullPictures.get(shown!)) || picture
  const isFull = sharpest !== picture
  const awaitsFull = isMagnified && !isFull && !fullPictures.hasFailed(shown!)
  const awaitsPreview = type === 'thumb' || !previews.get(shown!)
  loaded = {
    imageId: shown!.id,
    type: isFull ? 'full' : type,
    size,
    storedSize,
    awaitsBetter: awaitsFull || (awaitsPreview && !previews.hasFailed(shown!)),
  }
  paint(sharpest.bitmap, place ?? fitRect(sharpest.bitmap, room))
}

function bestPicture(image: Asset): { picture: Picture; type: 'thumb' | 'preview' } | null {
  const preview = previews.get(image)
  if (preview) return { picture: preview, type: 'preview' }
  if (isBenchmarkTest) return null
  const former = previews.standIn(image.id)
  if (former) return { picture: former, type: 'preview' }
  const thumbnail = thumbnails.get(image) ?? thumbnails.standIn(image.id)
  return thumbnail && { picture: thumbnail, type: 'thumb' }
}

/** `place`: in layout pixels. */
function paint(bitmap: ImageBitmap, place: Rect): void {
  keepPicture()
  if (!context || !canvas) return
  const scale = (place.width * devicePixelRatio) / bitmap.width
  const isExact = Math.abs(scale - 1) * Math.max(bitmap.width, bitmap.height) < 1.5 // scaled for this canvas already
  const width = isExact ? bitmap.width : Math.round(place.width * devicePixelRatio)
  const height = isExact ? bitmap.height : Math.round(place.height * devicePixelRatio)
  const left = Math.floor(place.x * devicePixelRatio)
  const top = Math.floor(place.y * devicePixelRatio)
  context.fillStyle = ground
  const [right, bottom] = [left + width, top + height]
  if (top > 0) context.fillRect(0, 0, canvas.width, top)
  if (bottom < canvas.height) context.fillRect(0, bottom, canvas.width, canvas.height - bottom)
  if (left > 0) context.fillRect(0, top, left, height)
  if (right < canvas.width) context.fillRect(right, top, canvas.width - right, height)
  if (isExact) context.drawImage(bitmap, left, top)
  else context.drawImage(bitmap, left, top, width, height)
}

function clear(colour = ground): void {
  keepPicture()
  if (!context || !canvas) return
  context.fillStyle = colour
  context.fillRect(0, 0, canvas.width, canvas.height)
}

function keepPicture(): void {
  clearTimeout(clearing)
  clearing = undefined
}

function roomOf(element: HTMLCanvasElement | undefined): Size {
  if (!element) return { width: 0, height: 0 }
  return { width: element.width / devicePixelRatio, height: element.height / devicePixelRatio }
}
