import type { RecordList } from '../core/records.ts'
import type { Asset } from '../images/model/image.ts'
import { lastNavigationType } from '../images/navigation.ts'
import { decodeOrder, passingOrder, sceneNeighbours } from './model/decodeWindows.ts'
import { previews, stage } from './pictures/stage.ts'

const depth = { ahead: 16, behind: 8 }
/** Steps that follow each other faster are those of a key held down. */
const HELD_MS = 150

let at: number | null = null
let before: number | null = null
let steppedAt = 0
let stepMs = HELD_MS

/** Has the pictures made that the photographer reaches next. Gives what ends it. */
export function lookAhead(images: RecordList<Asset>, index: number): () => void {
  const now = performance.now()
  const isHeld = index !== at && at !== null && now - steppedAt < HELD_MS
  if (isHeld) stepMs = Math.min(stepMs, (now - steppedAt) / Math.abs(index - at!))
  if (index !== at) {
    before = at
    at = index
    steppedAt = now
  }
  const prepareAround = () => {
    const [active, ...others] = decodeOrder(index, before, images.length, depth)
    const scenes = lastNavigationType() === 'between_scenes' ? sceneNeighbours(images, index, before) : []
    stage.prepare(imagesAt(images, [...new Set([active!, ...scenes, ...others])]))
  }
  if (!isHeld) {
    stepMs = HELD_MS
    prepareAround()
    return () => {}
  }
  const lead = Math.ceil(previews.latency / stepMs) + 1
  stage.prepare(imagesAt(images, passingOrder(index, before, images.length, lead, depth.ahead)), { passing: true })
  const stopped = setTimeout(prepareAround, HELD_MS)
  return () => clearTimeout(stopped)
}

const imagesAt = (images: RecordList<Asset>, order: number[]): Asset[] =>
  order.map(place => images.at(place)).filter(image => image !== undefined)
