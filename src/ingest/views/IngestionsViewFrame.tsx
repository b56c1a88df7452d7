import type { ReactNode } from 'react'

/** Around what tells how far photographs have come from a card: it has the whole window, behind the tabs. */
export const IngestionsViewFrame = ({ children }: { children: ReactNode }) => (
  <div data-testid="ingest-view" tabIndex={-1} className="fixed inset-0 flex bg-arcticFox outline-none dark:bg-tui">
    <div className="relative min-w-0 grow">{children}</div>
  </div>
)
