import type { Point, Rect } from '../../../core/geometry.ts'

/** Corners within this distance belong together, in pixels. */
const TOUCH = 5

/** Groups thumbnails that touch each other directly, or through others. */
export function groupTouchingRects(rects: readonly Rect[]): Rect[][] {
  const waiting = [...rects]
  const groups: Rect[][] = []
  while (waiting.length) {
    const group = groups.at(-1)
    const next = group ? waiting.findIndex(rect => group.some(other => areTouching(rect, other))) : -1
    if (next < 0) groups.push([waiting.shift()!])
    else group!.push(...waiting.splice(next, 1))
  }
  return groups
}

const areTouching = (a: Rect, b: Rect) =>
  cornersOf(a).some(one => cornersOf(b).some(other => Math.hypot(one.x - other.x, one.y - other.y) < TOUCH))

/** Returns the corners clockwise, starting at the top left. */
const cornersOf = ({ x, y, width, height }: Rect): Point[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
]

const right = { x: 1, y: 0 }
type Heading = Point
const turnedLeft = ({ x, y }: Heading): Heading => ({ x: y, y: -x })
const turnedRight = ({ x, y }: Heading): Heading => ({ x: -y, y: x })

/**
 * Returns the outline of a group. It walks from corner to corner, always as far left as possible. Returns an empty list
 * if there is no way around.
 */
export function rectsToOutlinePoints(group: readonly Rect[]): Point[] {
  const corners = group.flatMap(cornersOf)
  const start = corners[0]!
  const points = [start]
  let heading = right
  for (let step = 0; step < 1000; step++) {
    const from = points.at(-1)!
    const next = [turnedLeft(heading), heading, turnedRight(heading)]
      .map(heading => ({ heading, point: nearest(corners, from, heading) }))
      .find(({ point }) => point)
    if (!next?.point || (next.point.x === start.x && next.point.y === start.y)) return points
    points.push(next.point)
    heading = next.heading
  }
  return []
}

function nearest(corners: readonly Point[], from: Point, heading: Heading): Point | undefined {
  const distanceTo = ({ x, y }: Point) => (x - from.x) * heading.x + (y - from.y) * heading.y
  const isOnLine = ({ x, y }: Point) => (heading.x ? y === from.y : x === from.x)
  const onWay = corners.filter(corner => isOnLine(corner) && distanceTo(corner) > 0)
  return onWay.toSorted((a, b) => distanceTo(a) - distanceTo(b))[0]
}
