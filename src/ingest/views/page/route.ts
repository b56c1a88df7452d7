import { useLocation } from 'react-router'
import { appHistory } from '../../../core/appHistory.ts'
import type { Project } from '../../../projects/model/project.ts'
import type { IngestState } from '../../state.ts'

/** What the page was opened with. */
interface IngestRouteState {
  /** The card that is meant. */
  mountPoint?: string
  /** The shoot to which photographs are added; without it a new one begins. */
  existingProject?: Project
}
export const useIngestRoute = (): IngestRouteState => useLocation().state ?? {}

/** What was chosen when the photographer went on to the next page, by the key of the place: for the way back. */
let left: { key: string; choice: IngestState } | undefined
export function keepChoice(choice: IngestState): void {
  left = { key: appHistory.getSnapshot().key, choice }
}

export const recallChoice = (key: string) => (left?.key === key ? left.choice : undefined)
