import { afterPaint } from '../core/afterPaint.ts'
import type { Rect, Size } from '../core/geometry.ts'

export interface Drawing {
  /** `place`: in layout pixels. Around the first one lies the ground. */
  parts: { bitmap: ImageBitmap; place: Rect }[]
  ground: string
  /**
   * A pixel of the photograph is one of the layout, or more. A fine screen then shows no more than any other, so a
   * canvas without its finer pixels will do: it takes a quarter of the time.
   */
  isEnlarged?: boolean
}

/** One of the canvases that lie over each other in the place of the large picture. Only one of them is seen. */
interface Sheet {
  canvas: HTMLCanvasElement
  context: CanvasRenderingContext2D
  /** How many of its pixels lie along one of the layout. */
  density: number
  /** What was painted on it, to compare. */
  holds: readonly unknown[]
  /** The screen has it: once uncovered, it shows what it holds. */
  isUp: boolean
}

/** A pixel of the veiled picture covers so many of the canvas, each way. */
const BLUR = 48
/** Memory for canvases that wait for another use. */
const MOST_UNUSED = 3
/** Until the screen has what was painted on a sheet. */
const UP_MS = 20
/** So long the curtain stays beneath the sheet that follows it, in case that a busy screen is late. */
const CURTAIN_MS = 60

/** `size`: in pixels of the screen. */
interface Place {
  element: HTMLElement
  size: Size
}

let place: Place | undefined
/** Up to two of each density: on the one that is not seen, the next photograph is drawn ahead. */
const sheets: Sheet[] = []
let seen: Sheet | undefined
/** Null: what is seen was changed since. */
let latest: Drawing | null = null
/** Canvases of other sizes: new memory takes longer than all that is drawn on it. */
const unused: HTMLCanvasElement[] = []
/** A usual canvas, which comes to the screen together with the page. It stands in until a sheet is up. */
let curtain: Sheet | undefined
let dropping: ReturnType<typeof setTimeout> | undefined
let isRaising = false

/** From now on all is drawn here. */
export function spread(next?: Place): void {
  for (const { canvas } of sheets.splice(0)) {
    canvas.remove()
    unused.push(canvas)
  }
  unused.splice(0, unused.length - MOST_UNUSED)
  delete seen?.canvas.dataset.testid
  seen = undefined
  place = next
}

/** What lies ready only has to be uncovered. */
export function draw(drawing: Drawing): void {
  latest = drawing
  const up = sheetsFor(drawing).filter(({ isUp }) => isUp)
  const sheet = up.find(sheet => holds(sheet, drawing)) ?? up.find(sheet => sheet === seen)
  if (sheet) {
    paint(sheet, drawing)
    uncover(sheet)
  } else {
    drawCurtain(drawing)
    raise()
  }
}

/** The same where nobody sees it yet. */
export function drawBehind(drawing: Drawing): void {
  if (seen === curtain || sheetsFor(drawing).some(sheet => holds(sheet, drawing))) return
  const sheet = sheetBehind(drawing)
  if (sheet) paintBehind(sheet, drawing)
}

/** Nobody takes the former picture for the new one, and yet there is no empty moment: it is blurred, and fades. */
export function veil(ground: string): void {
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
  const former = sheetsFor(drawing).find(sheet => sheet !== seen)
  if (former || !place) return former
  const density = densityFor(drawing)
  // Any other canvas is copied whole whenever something changes elsewhere in the window.
  const sheet = newSheet(takeCanvas(sizeFor(density)), density, { desynchronized: true })
  sheet.canvas.style.visibility = 'hidden'
  place.element.append(sheet.canvas)
  sheets.push(sheet)
  return sheet
}

/** A sheet takes the place of the curtain, once that is on the screen. */
function raise(): void {
  if (isRaising) return
  isRaising = true
  afterPaint(() => {
    isRaising = false
    const drawing = underCurtain()
    const sheet = drawing && sheetBehind(drawing)
    if (!sheet) return
    paintBehind(sheet, drawing, () => {
      const next = underCurtain()
      if (next) draw(next)
    })
  })
}

/** Null also when its pictures have gone meanwhile: others are on their way. */
function underCurtain(): Drawing | null {
  return seen === curtain && latest?.parts.every(({ bitmap }) => bitmap.width) ? latest : null
}

/** It comes to the screen a little later than what is uncovered: until then, the sheet would show what it held before. */
function paintBehind(sheet: Sheet, drawing: Drawing, then = () => {}): void {
  paint(sheet, drawing)
  sheet.isUp = false
  const { holds } = sheet
  const tell = () => {
    if (sheet.holds !== holds) return // something else was painted since
    sheet.isUp = true
    then()
  }
  setTimeout(tell, UP_MS) // frames of the page, to wait for, would hold up the next key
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
  seen = sheet
  for (const { canvas } of sheets) canvas.style.visibility = canvas === sheet.canvas ? '' : 'hidden'
  clearTimeout(dropping)
  if (sheet !== curtain) dropping = setTimeout(() => curtain?.canvas.remove(), CURTAIN_MS)
}

function newSheet(canvas: HTMLCanvasElement, density: number, settings?: CanvasRenderingContext2DSettings): Sheet {
  canvas.className = 'absolute inset-0 size-full [image-rendering:pixelated]'
  return { canvas, context: canvas.getContext('2d', { alpha: false, ...settings })!, density, holds: [], isUp: false }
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

/** The browser takes a copy of the whole canvas after the smallest stroke: what lies there already is left alone. */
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

/** All around the picture. */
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
