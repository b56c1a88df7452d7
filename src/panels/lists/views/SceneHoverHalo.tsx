/*
 * Finds the part of the hovered scene that is currently drawn in the strip and lays a coloured
 * frame over it that lets the pointer through.
 */
import type { RecordList } from '../../../core/records.ts'
import type { Asset } from '../../../images/model/image.ts'
import type { Lines, Span } from '../../../ui/lists/lines.ts'
import { sceneHaloShape } from '../model/sceneHalo.ts'

interface SceneHoverHaloProps {
  sceneId: string
  images: RecordList<Asset>
  drawn: Span
  lines: Lines
  onBottom: boolean
}
const WIDTH = 3

/** A frame around all thumbnails of the scene under the pointer, wherever in the window it is. */
export function SceneHoverHalo({ sceneId, images, drawn, lines, onBottom }: SceneHoverHaloProps) {
  const isInScene = (index: number) => images.at(index)?.sceneId === sceneId
  let { first, last } = drawn
  // Trims the drawn span from both ends until it starts and ends with the scene. If 10 to 20 is
  // drawn and the scene has positions 13 to 16, this gives first 13 and last 17, as last is
  // excluded.
  while (first < last && !isInScene(first)) first++
  while (last > first && !isInScene(last - 1)) last--
  // The two meet when no drawn photograph belongs to the scene.
  if (first === last) return null
  const start = lines.startOf(first) - WIDTH
  const length = lines.startOf(last) - lines.startOf(first)
  return (
    <div
      data-testid="scene-halo"
      className="pointer-events-none absolute inset-0 z-3 animate-cycle-rainbow bg-current"
      style={{
        ...(onBottom ? { left: start, width: length } : { top: start, height: length }),
        clipPath: sceneHaloShape(onBottom, isInScene(0), isInScene(images.length - 1)),
      }}
    />
  )
}
