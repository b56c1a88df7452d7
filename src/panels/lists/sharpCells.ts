import type { Size } from '../../core/geometry.ts'
import { appStore } from '../../core/store.ts'
import { selectDisplayedImages } from '../../filters/select.ts'
import { cellPictures } from '../../pictures/stage.ts'
import { selectAddStyleForThumbnails } from '../../styles/select.ts'
import type { Span } from '../../ui/lists/lines.ts'

// Thumbnails are shown first during scrolling, but they are too small for large cells. When the grid stops, the visible
// cells are drawn again from the previews, at their own size.

const REST_MS = 150
/** The size of a thumbnail, in pixels. */
const ENOUGH = 256
const THREADS = 2

let size: Size | undefined
let seen: Span = { first: 0, last: 0 }
let resting: ReturnType<typeof setTimeout> | undefined

export function noteCellSize(picture: Size): void {
  size = picture
  sharpenAtRest(seen)
}

/** Called when the grid was scrolled. Other cells are visible now, so pending drawings are dropped. */
export function sharpenAtRest(inSight: Span): void {
  seen = inSight
  cellPictures.prepare([])
  clearTimeout(resting)
  resting = setTimeout(sharpen, REST_MS)
}

/** Called when photographs may have been rotated or moved. */
export function sharpenChanged(): void {
  resting ??= setTimeout(sharpen, REST_MS)
}

/** Called when another photograph becomes active: drawing cells now would delay its highlight. */
export function sharpenLater(): void {
  if (resting === undefined) return
  clearTimeout(resting)
  resting = setTimeout(sharpen, REST_MS)
}

export function stopSharpening(): void {
  clearTimeout(resting)
  resting = undefined
  cellPictures.prepare([])
}

function sharpen(): void {
  resting = undefined
  if (!size || size.width * devicePixelRatio <= ENOUGH) return
  cellPictures.resize({
    width: Math.round(size.width * devicePixelRatio),
    height: Math.round(size.height * devicePixelRatio),
  })
  cellPictures.allow({ loads: 2 * THREADS })
  const images = selectDisplayedImages(appStore.getState())
  const positions = Array.from({ length: seen.last - seen.first }, (_, at) => seen.first + at)
  const addStyle = selectAddStyleForThumbnails(appStore.getState())
  cellPictures.prepare(
    positions.flatMap(position => {
      const image = images.at(position)
      return image ? addStyle(image) : []
    }),
  )
}
