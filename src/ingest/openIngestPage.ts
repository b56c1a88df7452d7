import { tabManager } from '../projects/tabManager.ts'
import { NEW_PROJECT_TAB_ID } from './remembered.ts'

/** The page on which single photographs are chosen, with a card on it. */
export function openIngestPage(mountPoint: string, trigger: string): void {
  const tab = { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID } as const
  tabManager.open({ ...tab, replaceIfExists: true }, { trigger, mountPoint })
}
