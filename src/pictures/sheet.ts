/** What a large picture is drawn on. */
export interface Sheet {
  canvas: HTMLCanvasElement
  context: CanvasRenderingContext2D
  /** How many of its pixels lie along one of the layout. */
  density: number
}

/** Lies in the place of a canvas that has more pixels than the photograph can fill. */
let coarse: HTMLCanvasElement | undefined

/**
 * `isEnlarged`: a pixel of the photograph is one of the layout, or more. A fine screen then shows no more than any other,
 * so a canvas without its finer pixels will do: it takes a quarter of the time.
 */
export function sheetFor(canvas: HTMLCanvasElement, isEnlarged: boolean): Sheet {
  const isCoarse = isEnlarged && devicePixelRatio > 1 && Number.isInteger(devicePixelRatio)
  canvas.style.visibility = isCoarse ? 'hidden' : '' // what can be seen is copied in every frame
  if (isCoarse) layOver(canvas)
  else coarse?.remove()
  const sheet = isCoarse ? coarse! : canvas
  // Any other canvas is copied whole whenever something changes elsewhere in the window.
  const context = sheet.getContext('2d', { alpha: false, desynchronized: true })!
  return { canvas: sheet, context, density: isCoarse ? 1 : devicePixelRatio }
}

function layOver(canvas: HTMLCanvasElement): void {
  coarse ??= document.createElement('canvas')
  coarse.className = 'absolute inset-0 [image-rendering:pixelated]'
  const width = Math.ceil(canvas.width / devicePixelRatio)
  const height = Math.ceil(canvas.height / devicePixelRatio)
  if (coarse.width !== width || coarse.height !== height) Object.assign(coarse, { width, height })
  if (coarse.previousSibling !== canvas) canvas.after(coarse)
}
