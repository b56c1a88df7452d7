/*
 * Wraps a toolbar button around one arrow. The direction belongs to the parent: a click only
 * reports the opposite one, and the arrow turns when the new value comes back.
 */
import { ArrowDown } from 'lucide-react'
import { cn } from '../cn.ts'
import { useTranslation } from '../locales/useTranslation.ts'
import type { Orientation } from '../tooltips/TooltipBubble.tsx'
import { ToolbarButton } from './ToolbarButton.tsx'

interface SortDirectionButtonProps {
  sortDirection: 'asc' | 'desc'
  setSortDirection: (direction: 'asc' | 'desc') => void
  tooltipText?: string
  disabled?: boolean
  tooltipOrientation?: Orientation
}

/** Shows in which direction a list is sorted, and reverses it. */
export function SortDirectionButton({
  sortDirection,
  setSortDirection,
  tooltipText,
  disabled = false,
  tooltipOrientation = 'right',
}: SortDirectionButtonProps) {
  const { t } = useTranslation()
  // The same text serves as label and tooltip. The default receives the current direction, so its
  // wording can follow it.
  const text = tooltipText ?? t({ id: 'toolbar.sortDirectionButton.tooltip.default', values: { sortDirection } })
  // The arrow points down for `desc` and is turned by 180 degrees for `asc`, which the transition
  // animates.
  return (
    <ToolbarButton
      data-testid="sort-direction"
      data-sortdirection={sortDirection}
      label={text}
      tooltipText={text}
      orientation={tooltipOrientation}
      disabled={disabled}
      onClick={() => setSortDirection(sortDirection === 'desc' ? 'asc' : 'desc')}
    >
      <ArrowDown
        size={16}
        strokeWidth={1.5}
        aria-hidden
        className={cn('transition-transform', sortDirection === 'asc' && 'rotate-180')}
      />
    </ToolbarButton>
  )
}
