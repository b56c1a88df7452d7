/*
 * Draws the icons of the view buttons. They share one SVG frame that is 16 units high and fills
 * its shapes when the view is active, or leaves them as outlines. The dotted variant wraps the
 * plain scenes icon and reports that it was shown.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { useRunOnce } from '../../ui/useRunOnce.ts'

interface ModeIconProps {
  isActive: boolean
}

/**
 * The view box matches the size in pixels, so one unit is one pixel. Coordinates ending in .5 let
 * a stroke of width 1 cover whole pixels: centred on 0.5, it reaches from 0 to 1.
 */
function Glyph({ width, isActive, children }: ModeIconProps & { width: number; children: ReactNode }) {
  return (
    <svg
      width={width}
      height="16"
      viewBox={`0 0 ${width} 16`}
      fill={isActive ? 'currentColor' : 'none'}
      stroke="currentColor"
      aria-hidden="true"
    >
      {children}
    </svg>
  )
}

export const GridModeIcon = ({ isActive }: ModeIconProps) => (
  <Glyph width={16} isActive={isActive}>
    <path d="M.5.5h6v6h-6zM9.5.5h6v6h-6zM.5 9.5h6v6h-6zM9.5 9.5h6v6h-6z" />
  </Glyph>
)

/**
 * The brackets set their own fill to none. Otherwise they would inherit the active fill and turn
 * into solid bars.
 */
export const LoupeModeIcon = ({ isActive }: ModeIconProps) => (
  <Glyph width={16} isActive={isActive}>
    <path fill="none" d="M2.5 2V.5h11V2M2.5 14v1.5h11V14" />
    <rect x=".5" y="4" width="15" height="8" rx=".5" />
  </Glyph>
)

export const ScenesModeIcon = ({ isActive }: ModeIconProps) => (
  <Glyph width={20} isActive={isActive}>
    <rect x=".5" y=".5" width="19" height="8" rx=".5" />
    <path d="M2.5 10.8h15M4.5 13.1h11M6.5 15.4h7" />
  </Glyph>
)

/** The icon with a dot, shown when there are scenes but the photographer has never opened them. */
export function ScenesModeIconWithDot({ isActive }: ModeIconProps) {
  const project_id = useSelector(selectActiveProjectId) ?? ''
  // The report does not depend on isActive, although the dot itself is drawn only while the view
  // is inactive.
  useRunOnce(() => track('show_scenes_view_dot', { project_id }))
  return (
    <span className="relative">
      <ScenesModeIcon isActive={isActive} />
      {!isActive && (
        <span className="absolute -top-2 -right-2 size-3 rounded-full bg-squirtle">
          {/* An endless animation would keep the computer busy. */}
          <span className="absolute inset-0 animate-[ping_1s_cubic-bezier(0,0,0.2,1)_5] rounded-full bg-squirtle" />
        </span>
      )}
    </span>
  )
}
