import type { ReactNode } from 'react'

/** The frame around the progress of a copy. It fills the window behind the tabs. */
export const IngestionsViewFrame = ({ children }: { children: ReactNode }) => (
  <div data-testid="ingest-view" tabIndex={-1} className="fixed inset-0 flex bg-arcticFox outline-none dark:bg-tui">
    <div className="relative min-w-0 grow">{children}</div>
  </div>
)
