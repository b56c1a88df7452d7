import { trackIngest } from '../analytics/events/ingest.ts'
import { appHistory } from '../core/appHistory.ts'
import { routes } from '../core/routes.ts'
import type { Project } from '../projects/model/project.ts'
import { tabManager } from '../projects/tabManager.ts'
import { NEW_PROJECT_TAB_ID } from './remembered.ts'

/** Opens the page for choosing single photographs, with this card on it. */
export function openIngestPage(mountPoint: string, trigger: string): void {
  const tab = { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID } as const
  tabManager.open({ ...tab, replaceIfExists: true }, { trigger, mountPoint })
}

/** Opens the same page to add photographs to the open shoot. */
export function ingestMore(existingProject: Project): void {
  trackIngest('ingest_more', { project_id: existingProject.id })
  appHistory.push(routes.projectIngest, { existingProject })
}
