/*
 * Draws a panel of fixed width with an optional header above its content. One generated id goes to
 * both the panel and the heading in its header, so that the heading names the panel for screen
 * readers. The header is exported too, for use without the frame.
 */
import { type ReactNode, useId } from 'react'
import { cn } from '../cn.ts'

interface SidePanelFrameProps {
  /**
   * Without it there is no header at all, so `headerAction` is not shown either.
   */
  headerText?: ReactNode
  /** Shown at the right end of the header. */
  headerAction?: ReactNode
  children: ReactNode
}

/** A column beside the photographs. */
export function SidePanelFrame({ headerText, headerAction, children }: SidePanelFrameProps) {
  // A hook must run on each render, so the id is made even if there is no heading.
  // `aria-labelledby` is left out then, since it would point to nothing.
  const headingId = useId()
  return (
    <aside
      aria-labelledby={headerText ? headingId : undefined}
      className="relative flex w-[240px] shrink-0 flex-col border-cinderBlock border-l bg-caspar dark:border-satansHeart dark:bg-plagueis"
    >
      {headerText && <PanelSectionHeader id={headingId} headerText={headerText} action={headerAction} />}
      {children}
    </aside>
  )
}

interface PanelSectionHeaderProps {
  headerText: ReactNode
  /** The heading's id, for the element that it names. */
  id?: string
  /**
   * Adds a line above the header; the one below is always there.
   */
  borderTop?: boolean
  action?: ReactNode
}

export function PanelSectionHeader({ headerText, id, borderTop = false, action }: PanelSectionHeaderProps) {
  return (
    <header
      className={cn(
        'flex h-[44px] shrink-0 items-center justify-between border-cinderBlock border-b px-4 dark:border-white/10',
        borderTop && 'border-t',
      )}
    >
      <h2 id={id} className="font-semibold text-13">
        {headerText}
      </h2>
      {action}
    </header>
  )
}
