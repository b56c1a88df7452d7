import { useLocation } from 'react-router'
import { appHistory } from '../../../core/appHistory.ts'
import type { Project } from '../../../projects/model/project.ts'
import type { IngestState } from '../../state.ts'

/** The parameters with which the page was opened. */
interface IngestRouteState {
  /** The card to show. */
  mountPoint?: string
  /** The shoot to which the photographs are added. Without it, a new one is created. */
  existingProject?: Project
}
export const useIngestRoute = (): IngestRouteState => useLocation().state ?? {}

/**
 * The choices from before the next page was opened, with the key of the history entry, so that they can be restored on
 * the way back.
 */
let left: { key: string; choice: IngestState } | undefined
export function keepChoice(choice: IngestState): void {
  left = { key: appHistory.getSnapshot().key, choice }
}

export const recallChoice = (key: string) => (left?.key === key ? left.choice : undefined)
