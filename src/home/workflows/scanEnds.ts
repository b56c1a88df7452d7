/*
 * Looks through the projects' UI records whenever project data arrives, and ends each scan whose
 * status has the People or Failed bit. A scan that was seen running and has People is reported, by
 * a toast in its active tab or otherwise through tabManager.
 */
import { isAnyOf } from '@reduxjs/toolkit'
import { listen } from '../../core/listeners.ts'
import { ProjectStatus } from '../../projects/model/project.ts'
import { projectScanEnded, projectsFetched, projectUpdatedFromEngine } from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { toast } from '../../ui/toasts/toast.ts'

const { People, Failed } = ProjectStatus

/** Reports when the engine has finished a shoot, whether or not it has a tab. */
export function scanEndsWorkflow(): void {
  /** Only scans that were seen running are reported when they end. */
  const running = new Set<string>()
  listen({
    matcher: isAnyOf(projectUpdatedFromEngine, projectsFetched),
    effect(_, { dispatch, getState }) {
      const { projects, projectsUI } = getState().projects
      for (const [projectId, { scanStartedAt }] of Object.entries(projectsUI)) {
        const status = projects[projectId]?.status
        // A status of 0 is valid and must pass, hence the comparison with undefined.
        if (!scanStartedAt || status === undefined) continue
        if (!(status & (People | Failed))) running.add(projectId)
        else {
          // The id leaves the set here, so later updates do not report the same scan again. A scan
          // with Failed but without People is removed silently.
          if (running.delete(projectId) && status & People) reportScanEnd(projectId)
          dispatch(projectScanEnded({ projectId }))
        }
      }
    },
  })
}

function reportScanEnd(projectId: string): void {
  const active = tabManager.getActiveTab()
  if (active?.entityType === 'project' && active.entityId === projectId)
    toast.info({ messageId: 'tabBar.project.scanComplete.toast' }, { id: `project-scan-complete-${projectId}` })
  else tabManager.notifyEntityHasUpdates('project', projectId)
}
