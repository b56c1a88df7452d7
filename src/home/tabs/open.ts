import { persistedText } from '../../core/persistedValue.ts'
import { NEW_PROJECT_TAB_ID } from '../../ingest/remembered.ts'
import type { ProjectError } from '../../projects/model/progress.ts'
import type { TabMeta } from '../../projects/model/tabManager.ts'
import { tabManager } from '../../projects/tabManager.ts'
import type { Profile } from '../../styles/profiles.ts'
import { toast } from '../../ui/toasts/toast.ts'

/**
 * The hint that a double click opens a project: the id of its message, and whether it was shown or is no longer needed.
 */
export const DOUBLE_CLICK_NOTIFICATION_KEY = 'notification-double-click-to-open-project'
export const doubleClickNotificationState = persistedText(DOUBLE_CLICK_NOTIFICATION_KEY)

/** Opens a project in a tab. Its photographer no longer needs the hint. */
export function openProjectTab(projectId: string, meta: TabMeta, markComplete = true): void {
  toast.clearToast(DOUBLE_CLICK_NOTIFICATION_KEY)
  if (markComplete) doubleClickNotificationState.set('complete')
  tabManager.open({ entityType: 'project', entityId: projectId }, meta)
}

export interface NewProjectMeta extends TabMeta {
  /** Files dropped on the window, or passed to the program when it started. */
  filePaths?: readonly string[]
  /** Why the last attempt failed. */
  importError?: ProjectError
  creatingFirstProject?: boolean
  /** The card from which to copy photographs first. If empty, the photographer chooses one. */
  mountPoint?: string
  /** The preset to edit the photographs with. */
  profile?: Profile
}

/** Opens the tab for a new project. There is only one, so opening it again starts over. */
export function openDraftProject(meta: NewProjectMeta): void {
  tabManager.open(
    { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID, replaceIfExists: true },
    meta,
  )
}
