import type { ReactNode } from 'react'
import { cn } from '../cn.ts'

// Three columns for a task that goes from left to right: the source, the selection, and the settings.

interface BuilderSidePanelProps {
  header?: ReactNode
  position: 'left' | 'right'
  /** Leave it out if the class sets the width. */
  width?: number | string
  children: ReactNode
  className?: string
}

export function BuilderSidePanel({ header, position, width, children, className }: BuilderSidePanelProps) {
  return (
    <aside
      style={{ width }}
      className={cn(
        'relative flex h-full shrink-0 flex-col border-cinderBlock bg-white dark:border-white/10 dark:bg-plagueis',
        position === 'left' ? 'border-r' : 'border-l',
        className,
      )}
    >
      {header}
      {children}
      {position === 'left' && <Pointer />}
    </aside>
  )
}

interface BuilderMainPanelProps {
  header?: ReactNode
  toolbar?: ReactNode
  children: ReactNode
}

/** Fills the space between the side panels. */
export function BuilderMainPanel({ header, toolbar, children }: BuilderMainPanelProps) {
  return (
    <main className="relative flex h-full min-w-0 grow flex-col bg-caspar dark:bg-tui">
      {header}
      {toolbar}
      <div className="relative min-h-0 grow">{children}</div>
      <Pointer />
    </main>
  )
}

interface PanelHeadingProps {
  message: ReactNode
  position?: 'center' | 'left'
  /** Shown at the right end of the line. */
  action?: ReactNode
}

export function PanelHeading({ message, position = 'center', action }: PanelHeadingProps) {
  return (
    <header
      className={cn(
        'flex h-11 shrink-0 items-center gap-2 px-4 text-13',
        position === 'center' ? 'justify-center' : 'pl-6',
      )}
    >
      <h2 className="truncate font-semibold">{message}</h2>
      {action}
    </header>
  )
}

/** A small arrow that leads to the next column. */
function Pointer() {
  return (
    <span
      aria-hidden
      className="pointer-events-none absolute top-4 -right-[6px] z-10 size-[11px] rotate-45 border-cinderBlock border-t border-r bg-white dark:border-white/10 dark:bg-plagueis"
    />
  )
}
