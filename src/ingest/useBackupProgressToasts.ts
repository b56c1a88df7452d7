/*
 * Turns the running backups in the store into a list of toasts, computed afresh on each render and
 * held in no state of its own. The hook first decides from the current route and the recent start
 * of an ingest whether to stay silent, and then maps each entry, keyed by project id, to one
 * toast.
 */
import { useSelector } from 'react-redux'
import { matchPath } from 'react-router'
import { percentOf } from '../core/percentOf.ts'
import { routes } from '../core/routes.ts'
import { selectRoute } from '../core/surroundings.ts'
import type { BackupProgress } from '../projects/model/projectsState.ts'
import { selectBackupsInProgress } from '../projects/select.ts'
import { deferringRoute } from '../ui/toasts/deferringRoute.ts'
import type { Toast } from '../ui/toasts/queue.ts'
import { useIngestStartingRecently } from './useIngestStartingRecently.ts'

/** Returns one message for each running backup, unless the current page shows the progress anyway. */
export function useBackupProgressToasts(): Toast[] {
  const backups = useSelector(selectBackupsInProgress)
  const isIngestStarting = useIngestStartingRecently()
  const route = useSelector(selectRoute)
  // One match silences the messages of all backups, not just of one project. The hooks above have
  // to run before this return, because React needs the same hooks on each render.
  if (isIngestStarting || deferringRoute(route) || matchPath(routes.ingestProgress, route)) return []
  return Object.entries(backups).map(([projectId, progress]) => backupProgressToast(projectId, progress))
}

function backupProgressToast(
  projectId: string,
  { numDestinations, assetsBackedUp, totalBackups }: BackupProgress,
): Toast {
  // Rounded to a whole number for the message, so 66.7 is shown as 67.
  const percentComplete = Math.round(percentOf(assetsBackedUp, totalBackups))
  return {
    id: `backup-progress-${projectId}`,
    type: 'info',
    persistent: true,
    spinner: true,
    content: { messageId: 'ingest.backup.progress', values: { locations: numDestinations, percentComplete } },
  }
}
