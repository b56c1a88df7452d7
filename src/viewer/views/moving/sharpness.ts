import type { Rect } from '../../../core/geometry.ts'
import type { Asset } from '../../../images/model/image.ts'
import { sharpParts } from '../../../pictures/stage.ts'

/** A photograph must rest for this long before its own pixels are loaded: while it moves, nobody sees them. */
const REST_MS = 150

/** Returns the visible part, or null if the preview has all the pixels that are shown. */
type Seen = () => Rect | null
const looked = new Map<Seen, Asset>()
let resting: ReturnType<typeof setTimeout> | undefined

/** Loads the visible part of a photograph with all its pixels once it rests. Returns a function that ends this. */
export function sharpen(image: Asset, seen: Seen): () => void {
  looked.set(seen, image)
  sharpenLater()
  return () => {
    looked.delete(seen)
    sharpenLater()
  }
}

export function sharpenLater(): void {
  clearTimeout(resting)
  resting = setTimeout(() => {
    const parts = new Map([...looked].flatMap(([seen, image]) => (seen() ? [[image, seen()] as const] : [])))
    if (parts.size) sharpParts.allow({ loads: 2 })
    const partOf = ({ id }: { id: string }) => [...parts].find(([image]) => image.id === id)?.[1] ?? null
    sharpParts.prepare([...parts.keys()], { partOf })
  }, REST_MS)
}
