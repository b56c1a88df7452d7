/*
 * Draws two small entries of the status bar, each deciding from the store alone whether it
 * appears, since neither takes props. The first turns a known duplicate group into a menu button
 * and falls back to a progress entry while the check is pending. The second appears only in
 * highlights mode during a refresh. Both progress entries go through the same small component, so
 * they look and announce themselves alike.
 */
import { ChevronDown, Layers } from 'lucide-react'
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectIsHighlightsMode, selectShootHighlightsRefreshing } from '../../assessments/select/highlights.ts'
import { isDuplicateDetectionEnabled, selectDuplicateGroupInfo } from '../../assessments/select/stacks.ts'
import { selectActiveImage } from '../../images/select.ts'
import { selectAreDuplicatesPending } from '../../projects/select.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { PulsingEllipsis } from '../../ui/progress/PulsingEllipsis.tsx'
import { DuplicateGroupMenu } from '../stacks/DuplicateCountButton.tsx'
import { FirstPassPlusBadge } from '../verdicts/badges.tsx'
import { BlinkingStatusValue } from './BlinkingStatusValue.tsx'
import { heavier, StatusItem } from './counts.tsx'

/**
 * Shows the position of the photograph among its near-duplicates with their menu, or that the engine is still looking
 * for them.
 */
export function StackPosition() {
  const isOffered = useSelector(isDuplicateDetectionEnabled)
  const isChecking = useSelector(selectAreDuplicatesPending)
  const image = useSelector(selectActiveImage)
  const group = useSelector(selectDuplicateGroupInfo)
  // The selectors above run before this return because React needs the same hooks in the same
  // order on every render.
  if (!isOffered) return null
  // A known group wins over the pending check: the menu stays usable while the search goes on, and
  // only its value is marked as unfinished.
  if (image && group)
    return (
      <DuplicateGroupMenu
        image={image}
        trigger="status_bar"
        alignment="top-start"
        buttonClassName="flex items-center gap-[6px] tabular-nums @max-[560px]:hidden"
        buttonTooltipOrientation="above"
        buttonTooltipText={<Message id="viewer.statusBar.duplicateGroup.tooltip" values={{ ...group }} />}
        icon={
          <>
            <Layers size={12} fill="currentColor" aria-hidden />
            <BlinkingStatusValue isFinished={!isChecking}>
              <Message id="viewer.statusBar.duplicateGroupPosition" values={{ ...group, heavier }} />
            </BlinkingStatusValue>
            <ChevronDown size={8} aria-hidden />
          </>
        }
      />
    )
  // Without a pending check this yields false, for which React draws nothing.
  return (
    isChecking && (
      <Working
        icon={<Layers size={12} fill="currentColor" aria-hidden />}
        tooltip={<Message id="viewer.statusBar.duplicates.checking.tooltip" />}
      >
        <Message id="viewer.statusBar.duplicates.checking" />
      </Working>
    )
  )
}

/** Shown while the best photographs of the shoot are being determined again. */
export function HighlightsRefreshing() {
  // The mode selector below must stay the first operand. Behind `isRefreshing &&` it would be
  // called only on some renders, which breaks the rules of hooks.
  const isRefreshing = useSelector(selectShootHighlightsRefreshing)
  return (
    useSelector(selectIsHighlightsMode) &&
    isRefreshing && (
      <Working
        icon={<FirstPassPlusBadge type="shootHighlight" isInHighlightScene size={12} />}
        tooltip={<Message id="viewer.statusBar.highlights.refreshing.tooltip" />}
      >
        <Message id="viewer.statusBar.highlights.refreshing" />
      </Working>
    )
  )
}

/**
 * The ellipsis is all that is visible. The children go into a visually hidden status region, so
 * that screen readers can announce what is going on.
 */
const Working = ({ icon, tooltip, children }: Record<'icon' | 'tooltip' | 'children', ReactNode>) => (
  <StatusItem isMinor icon={icon} tooltip={tooltip}>
    <PulsingEllipsis />
    <span role="status" className="sr-only">
      {children}
    </span>
  </StatusItem>
)
