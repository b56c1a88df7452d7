/*
 * Draws one debug button and, while its panel is pinned, the panel beside it. The pinned id and
 * the dimming are shared by all items through useDebugPanels, so a click changes that shared state
 * and the items render again from it. The content is mounted only while pinned, which discards its
 * local state on closing.
 */
import type { MouseEvent, ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import { type DebugPanelId, toggleSticky, useDebugPanels } from './panels.ts'
import { ResolutionTierBadge } from './ResolutionTierBadge.tsx'

interface DebugPanelItemProps {
  id: DebugPanelId
  /**
   * Labels both the button, which shows just an icon, and the opened section.
   */
  name: string
  icon: ReactNode
  /** Called instead of pinning the panel. Returns whether it did something. */
  onClick?: (event: MouseEvent) => boolean
  children: ReactNode
}

/** A button over the photograph that pins its panel. The panel starts fresh each time it is pinned. */
export function DebugPanelItem({ id, name, icon, onClick, children }: DebugPanelItemProps) {
  const { stickyMenuId, isDimmed } = useDebugPanels()
  // There is a single pinned id, so pinning one panel closes the other. A click reaches
  // toggleSticky only if onClick is absent or returns false.
  const stickyOpen = stickyMenuId === id
  return (
    <>
      <button
        type="button"
        aria-label={name}
        aria-expanded={stickyOpen}
        onClick={event => onClick?.(event) || toggleSticky([], id)}
        className={cn(
          'pointer-events-auto flex h-[27px] w-7 items-center justify-center rounded-3 transition-transform duration-100 active:scale-105',
          stickyOpen ? 'bg-shadyLady text-arcticFox' : 'bg-arcticFox text-shadyLady hover:text-gumboot',
        )}
      >
        {icon}
      </button>
      {stickyOpen && (
        <section
          aria-label={name}
          className={cn(
            'pointer-events-auto absolute top-0 left-8 z-1001 max-h-[calc(100vh-180px)] min-w-80 cursor-default select-text overflow-y-auto rounded-6 bg-stealthBomber p-3 text-12 text-arcticFox shadow-lg',
            'transition-opacity duration-100 starting:opacity-0',
            isDimmed && 'opacity-30',
          )}
        >
          {children}
          <ResolutionTierBadge className="mt-2" />
        </section>
      )}
    </>
  )
}
