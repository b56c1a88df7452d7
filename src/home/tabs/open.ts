import { persistedText } from '../../core/persistedValue.ts'
import { NEW_PROJECT_TAB_ID } from '../../ingest/remembered.ts'
import type { ProjectError } from '../../projects/model/progress.ts'
import type { TabMeta } from '../../projects/model/tabManager.ts'
import { tabManager } from '../../projects/tabManager.ts'
import type { Profile } from '../../styles/profiles.ts'
import { toast } from '../../ui/toasts/toast.ts'

/** The hint that a double click opens a project: its toast, and how far the photographer has got with it. */
export const DOUBLE_CLICK_NOTIFICATION_KEY = 'notification-double-click-to-open-project'
export const doubleClickNotificationState = persistedText(DOUBLE_CLICK_NOTIFICATION_KEY)

/** Whoever opens a project has no more need of the hint. */
export function openProjectTab(projectId: string, meta: TabMeta, markComplete = true): void {
  toast.clearToast(DOUBLE_CLICK_NOTIFICATION_KEY)
  if (markComplete) doubleClickNotificationState.set('complete')
  tabManager.open({ entityType: 'project', entityId: projectId }, meta)
}

export interface NewProjectMeta extends TabMeta {
  /** Dropped on the window, or given to the program. */
  filePaths?: readonly string[]
  /** Why the last try came to nothing. */
  importError?: ProjectError
  creatingFirstProject?: boolean
  /** The photographs are copied from this card first; from one that is still to be chosen when it is empty. */
  mountPoint?: string
  /** Its photographs are to be edited with this style. */
  profile?: Profile
}

/** There is one such tab: opened again, it begins anew. */
export function openDraftProject(meta: NewProjectMeta): void {
  tabManager.open(
    { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID, replaceIfExists: true },
    meta,
  )
}
