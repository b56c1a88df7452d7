import type { Size } from '../../core/geometry.ts'
import { appStore } from '../../core/store.ts'
import { selectDisplayedImages } from '../../filters/select.ts'
import { cellPictures } from '../../pictures/stage.ts'
import { selectThumbnailInStyle } from '../../styles/select.ts'
import type { Span } from '../../ui/lists/lines.ts'

// Thumbnails come first wherever somebody scrolls. For large cells they are too small: once the grid stands still, those
// in sight are drawn again, from the previews and at their own size.

const REST_MS = 150
/** Of a thumbnail, in pixels. */
const ENOUGH = 256
const THREADS = 2

let size: Size | undefined
let seen: Span = { first: 0, last: 0 }
let resting: ReturnType<typeof setTimeout> | undefined

export function noteCellSize(picture: Size): void {
  size = picture
  sharpenAtRest(seen)
}

/** The grid has been scrolled: others are in sight, and whatever is being drawn would come too late. */
export function sharpenAtRest(inSight: Span): void {
  seen = inSight
  cellPictures.prepare([])
  clearTimeout(resting)
  resting = setTimeout(sharpen, REST_MS)
}

/** Some of them may have been turned, or changed places. */
export function sharpenChanged(): void {
  resting ??= setTimeout(sharpen, REST_MS)
}

/** The mark moves on: a cell that is drawn now would hold it up. */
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
  const inStyle = selectThumbnailInStyle(appStore.getState())
  cellPictures.prepare(
    positions.flatMap(position => {
      const image = images.at(position)
      return image ? inStyle(image) : []
    }),
  )
}
