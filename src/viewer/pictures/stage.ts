import { pictures as addresses } from '../../../platform/engine/contract.ts'
import { quorrinBaseUrl, quorrinPreviewUrl } from '../../clients/engine/address.ts'
import { appStore } from '../../core/store.ts'
import { type PictureOf, Pictures } from './pictures.ts'

/** How long a former picture may stay when nothing of the new one is there, however many are passed meanwhile. */
const HOLD_MS = 120

const threads = Math.max(2, Math.min(6, navigator.hardwareConcurrency - 2))
/** The engine makes the picture on the screen first. The number keeps the browser from answering with an older one. */
export const previews = new Pictures(
  ({ id, resolutionKey }, active) =>
    `${quorrinPreviewUrl}${addresses.preview(appStore.getState().images.projectId ?? '', id)}?timestamp=${resolutionKey}${active ? '&_active=true' : ''}`,
  { threads, jobsEach: 2, room: 40 },
)
export const thumbnails = new Pictures(
  ({ id, resolutionKey }) => `${quorrinBaseUrl}${addresses.thumb(id)}&timestamp=${resolutionKey}`,
  { threads: 1, jobsEach: 3, room: 900 },
)
thumbnails.resize({ width: 256, height: 256 })

/**
 * The large picture. A key press calls `show` before anything else happens: what lies ready is drawn at once; else its
 * thumbnail, enlarged, until the full one arrives. There is never an empty moment between two pictures.
 */
export const stage = {
  attach,
  show,
  /** The colour around the picture. */
  setGround,
  get shown(): string | null {
    return shown?.id ?? null
  },
}

const { isBenchmarkTest } = tessaryApi.environment
let canvas: HTMLCanvasElement | null = null
let context: CanvasRenderingContext2D | null = null
let shown: PictureOf | null = null
let complete = false
let ground = ''
let clearing: ReturnType<typeof setTimeout> | undefined

previews.onChange(arrived)
thumbnails.onChange(arrived)

function attach(element: HTMLCanvasElement): () => void {
  canvas = element
  context = element.getContext('2d', { alpha: false })
  const measure = () => {
    const { width, height } = element.getBoundingClientRect()
    const size = { width: Math.round(width * devicePixelRatio), height: Math.round(height * devicePixelRatio) }
    if (!size.width || !size.height) return
    if (element.width !== size.width || element.height !== size.height) {
      Object.assign(element, size) // turns the canvas black
      clear()
    }
    previews.resize(size)
    show(shown)
  }
  const observer = new ResizeObserver(measure)
  observer.observe(element)
  measure()
  return () => {
    observer.disconnect()
    if (canvas === element) canvas = context = null
  }
}

function show(image: PictureOf | null): void {
  shown = image
  const full = image && previews.get(image)
  complete = !!full
  const hasNone = !image || previews.hasFailed(image)
  const picture =
    full ?? (hasNone ? null : (previews.standIn(image.id) ?? thumbnails.get(image) ?? thumbnails.standIn(image.id)))
  if (picture && (full || !isBenchmarkTest)) draw(picture)
  else if (isBenchmarkTest)
    clear('red') // a benchmark sees what was not ready
  else if (!hasNone) clearing ??= setTimeout(() => clear(), HOLD_MS)
  else clear()
}

function arrived(imageId: string): void {
  if (shown?.id === imageId && !complete) show(shown)
}

function draw(picture: ImageBitmap): void {
  keepPicture()
  if (!context || !canvas) return
  const scale = Math.min(canvas.width / picture.width, canvas.height / picture.height)
  const exact = Math.abs(scale - 1) * Math.max(picture.width, picture.height) < 1.5 // scaled for this canvas already
  const width = exact ? picture.width : Math.round(picture.width * scale)
  const height = exact ? picture.height : Math.round(picture.height * scale)
  const left = Math.floor((canvas.width - width) / 2)
  const top = Math.floor((canvas.height - height) / 2)
  context.fillStyle = ground
  if (top > 0) {
    context.fillRect(0, 0, canvas.width, top)
    context.fillRect(0, top + height, canvas.width, canvas.height - top - height)
  }
  if (left > 0) {
    context.fillRect(0, 0, left, canvas.height)
    context.fillRect(left + width, 0, canvas.width - left - width, canvas.height)
  }
  if (exact) context.drawImage(picture, left, top)
  else context.drawImage(picture, left, top, width, height)
}

function setGround(colour: string): void {
  ground = colour
  show(shown)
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
