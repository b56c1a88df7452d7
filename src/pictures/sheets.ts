import { afterPaint } from '../core/afterPaint.ts'
import type { Rect, Size } from '../core/geometry.ts'

export interface Drawing {
  /** `place` is in layout pixels. The ground is painted around the first part. */
  parts: { bitmap: ImageBitmap; place: Rect }[]
  ground: string
  /**
   * Whether a pixel of the photograph covers at least one layout pixel. A fine screen then shows no more than any
   * other, so a canvas without its finer pixels is enough, and takes a quarter of the time.
   */
  isEnlarged?: boolean
}

/** One of the canvases that lie on top of each other for the large picture. Only one of them is visible. */
interface Sheet {
  canvas: HTMLCanvasElement
  context: CanvasRenderingContext2D
  /** The number of canvas pixels along one layout pixel. */
  density: number
  /** What was painted on it, for comparing. */
  holds: readonly unknown[]
  /** Whether the screen has received its content, so that it shows at once when uncovered. */
  isOnScreen: boolean
}

/** A pixel of the blurred picture covers this many pixels of the canvas in each direction. */
const BLUR = 48
/** The number of unused canvases that are kept for later. */
const MOST_UNUSED = 3
/** After this time, the screen has received what was painted on a sheet. */
const UP_MS = 20
/** The curtain stays beneath the next sheet for this long, in case a busy screen is late. */
const CURTAIN_MS = 60

/** `size` is in pixels of the screen. */
interface Place {
  element: HTMLElement
  size: Size
}

let place: Place | undefined
/** There are up to three sheets of each density: the visible one, the former one, and one for the next photograph. */
const sheets: Sheet[] = []
let seen: Sheet | undefined
/** The sheet that was visible before. A busy screen may still show it, so nothing is drawn ahead on it. */
let former: Sheet | undefined
/** The last drawing; null when the visible canvas has changed since. */
let latest: Drawing | null = null
/** Canvases of other sizes. They are kept because new memory takes longer than everything that is drawn on it. */
const unused: HTMLCanvasElement[] = []
/** An ordinary canvas, which reaches the screen together with the page. It stands in until a sheet is ready. */
let curtain: Sheet | undefined
let dropping: ReturnType<typeof setTimeout> | undefined
let isReplacingCurtain = false

/** Sets the place for all later drawings. */
export function drawInto(next?: Place): void {
  for (const { canvas } of sheets.splice(0)) {
    canvas.remove()
    unused.push(canvas)
  }
  unused.splice(0, unused.length - MOST_UNUSED)
  delete seen?.canvas.dataset.testid
  seen = undefined
  place = next
}

/** Draws the large picture. If it was drawn ahead, its canvas only has to be uncovered. */
export function draw(drawing: Drawing): void {
  latest = drawing
  const up = sheetsFor(drawing).filter(({ isOnScreen }) => isOnScreen)
  const sheet = up.find(sheet => holds(sheet, drawing)) ?? up.find(sheet => sheet === seen)
  if (sheet) {
    paint(sheet, drawing)
    uncover(sheet)
  } else {
    drawCurtain(drawing)
    replaceCurtain()
  }
}

/** Draws on a hidden canvas. */
export function drawBehind(drawing: Drawing): void {
  if (seen === curtain || sheetsFor(drawing).some(sheet => holds(sheet, drawing))) return
  const sheet = sheetBehind(drawing)
  if (sheet) paintBehind(sheet, drawing)
}

/** Blurs and fades the former picture, so that nobody takes it for the new one and yet the place is never empty. */
export function blurPicture(ground: string): void {
  if (!seen) return
  const { canvas, context } = seen
  latest = null
  seen.holds = []
  const [width, height] = [canvas.width / BLUR, canvas.height / BLUR]
  context.drawImage(canvas, 0, 0, width, height)
  context.drawImage(canvas, 0, 0, width, height, 0, 0, canvas.width, canvas.height)
  context.globalAlpha = 0.5
  context.fillStyle = ground
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.globalAlpha = 1
}

// ------------------------------------------------------------------------------------------- the canvases

const densityFor = ({ isEnlarged }: Drawing) =>
  isEnlarged && Number.isInteger(devicePixelRatio) ? 1 : devicePixelRatio
const sheetsFor = (drawing: Drawing) => sheets.filter(({ density }) => density === densityFor(drawing))

function sheetBehind(drawing: Drawing): Sheet | undefined {
  const free = sheetsFor(drawing).find(sheet => sheet !== seen && sheet !== former)
  if (free || !place) return free
  const density = densityFor(drawing)
  // The window would copy any other canvas whole whenever something changes elsewhere in it.
  const sheet = newSheet(takeCanvas(sizeFor(density)), density, { desynchronized: true })
  sheet.canvas.style.visibility = 'hidden'
  place.element.append(sheet.canvas)
  sheets.push(sheet)
  return sheet
}

/** Replaces the curtain with a sheet, once the curtain is on the screen. */
function replaceCurtain(): void {
  if (isReplacingCurtain) return
  isReplacingCurtain = true
  afterPaint(() => {
    isReplacingCurtain = false
    const drawing = curtainDrawing()
    const sheet = drawing && sheetBehind(drawing)
    if (!sheet) return
    paintBehind(sheet, drawing, () => {
      const next = curtainDrawing()
      if (next) draw(next)
    })
  })
}

/**
 * Returns the drawing that the curtain shows, or null. It is null also when its pictures have been removed meanwhile:
 * others are then on their way.
 */
function curtainDrawing(): Drawing | null {
  return seen === curtain && latest?.parts.every(({ bitmap }) => bitmap.width) ? latest : null
}

/**
 * Paints a hidden sheet. Its content reaches the screen a little later than uncovering would, so until then the sheet
 * would show its old content.
 */
function paintBehind(sheet: Sheet, drawing: Drawing, then = () => {}): void {
  paint(sheet, drawing)
  sheet.isOnScreen = false
  const { holds } = sheet
  const tell = () => {
    if (sheet.holds !== holds) return // something else has been painted since
    sheet.isOnScreen = true
    then()
  }
  setTimeout(tell, UP_MS) // waiting for frames of the page would delay the next key
}

function drawCurtain(drawing: Drawing): void {
  if (!place) return
  curtain ??= newSheet(document.createElement('canvas'), 1)
  const { canvas } = curtain
  const { width, height } = sizeFor(1)
  if (canvas.width !== width || canvas.height !== height) {
    Object.assign(canvas, { width, height })
    curtain.holds = []
  }
  paint(curtain, drawing)
  if (canvas.parentElement !== place.element) place.element.prepend(canvas)
  uncover(curtain)
}

function uncover(sheet: Sheet): void {
  if (sheet === seen) return
  delete seen?.canvas.dataset.testid
  sheet.canvas.dataset.testid = 'main-panel-image'
  former = seen
  seen = sheet
  for (const { canvas } of sheets) canvas.style.visibility = canvas === sheet.canvas ? '' : 'hidden'
  clearTimeout(dropping)
  if (sheet !== curtain) dropping = setTimeout(() => curtain?.canvas.remove(), CURTAIN_MS)
}

function newSheet(canvas: HTMLCanvasElement, density: number, settings?: CanvasRenderingContext2DSettings): Sheet {
  canvas.className = 'absolute inset-0 size-full [image-rendering:pixelated]'
  return {
    canvas,
    context: canvas.getContext('2d', { alpha: false, ...settings })!,
    density,
    holds: [],
    isOnScreen: false,
  }
}

function sizeFor(density: number): Size {
  const { width, height } = place!.size
  const part = density / devicePixelRatio
  return { width: Math.ceil(width * part), height: Math.ceil(height * part) }
}

function takeCanvas({ width, height }: Size): HTMLCanvasElement {
  const fitting = unused.findIndex(canvas => canvas.width === width && canvas.height === height)
  if (fitting >= 0) return unused.splice(fitting, 1)[0]!
  return Object.assign(unused.shift() ?? document.createElement('canvas'), { width, height })
}

// ------------------------------------------------------------------------------------------- what lies on them

function holds(sheet: Sheet, drawing: Drawing): boolean {
  const wanted = marksOf(drawing, sheet.density)
  return wanted.length === sheet.holds.length && wanted.every((mark, at) => mark === sheet.holds[at])
}

const marksOf = (drawing: Drawing, density: number): unknown[] => [
  drawing.ground,
  ...strokesOf(drawing, density).flatMap(Object.values),
]

function strokesOf({ parts }: Drawing, density: number) {
  return parts.map(({ bitmap, place }) => {
    const scale = (place.width * density) / bitmap.width
    const isExact = Math.abs(scale - 1) * Math.max(bitmap.width, bitmap.height) < 1.5 // scaled for this canvas already
    return {
      bitmap,
      left: Math.floor(place.x * density),
      top: Math.floor(place.y * density),
      width: isExact ? bitmap.width : Math.round(place.width * density),
      height: isExact ? bitmap.height : Math.round(place.height * density),
    }
  })
}

/** Paints only what has changed, because the browser copies the whole canvas after even the smallest stroke. */
function paint(sheet: Sheet, drawing: Drawing): void {
  if (holds(sheet, drawing)) return
  const { context, density } = sheet
  sheet.holds = marksOf(drawing, density)
  const strokes = strokesOf(drawing, density)
  paintGround(sheet, drawing.ground, strokes[0])
  for (const { bitmap, left, top, width, height } of strokes) {
    if (width === bitmap.width && height === bitmap.height) context.drawImage(bitmap, left, top)
    else context.drawImage(bitmap, left, top, width, height)
  }
}

/** Paints the area around the picture. */
function paintGround(
  { canvas, context }: Sheet,
  ground: string,
  picture?: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>,
): void {
  const { left, top, width, height } = picture ?? { left: 0, top: canvas.height, width: 0, height: 0 }
  const [right, bottom] = [left + width, top + height]
  context.fillStyle = ground
  if (top > 0) context.fillRect(0, 0, canvas.width, top)
  if (bottom < canvas.height) context.fillRect(0, bottom, canvas.width, canvas.height - bottom)
  if (left > 0) context.fillRect(0, top, left, bottom - top)
  if (right < canvas.width) context.fillRect(right, top, canvas.width - right, bottom - top)
}
