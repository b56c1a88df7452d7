import type { Rect } from '../../../core/geometry.ts'
import { groupTouchingRects, rectsToOutlinePoints } from '../model/sceneOutline.ts'

/** Outlines the cells of one scene with a line for each group. It is drawn above the cells. */
export const HoveredSceneOutline = ({ rects }: { rects: readonly Rect[] }) => (
  <svg
    data-testid="scene-outline"
    aria-hidden="true"
    className="pointer-events-none absolute inset-0 z-3 size-full animate-cycle-rainbow overflow-visible"
    fill="none"
    stroke="currentColor"
    strokeWidth="3"
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    {groupTouchingRects(rects)
      .map(rectsToOutlinePoints)
      .filter(points => points.length)
      .map(points => {
        const d = `M${points.map(({ x, y }) => `${x} ${y}`).join('L')}z`
        return <path key={d} d={d} />
      })}
  </svg>
)
