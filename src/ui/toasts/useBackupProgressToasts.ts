/*
 * Builds progress toasts from the host's running backups on each render, without putting them in
 * the toast queue, so a toast goes away when its backup leaves the list.
 */
import { matchPath, useLocation } from 'react-router'
import { percentOf } from '../../core/percentOf.ts'
import { type BackupInProgress, useUiHost } from '../host.tsx'
import { deferringRoute } from './deferringRoute.ts'
import type { Toast } from './queue.ts'

/** One toast for each running backup, save where its progress is on screen anyway. */
export function useBackupProgressToasts(): Toast[] {
  const host = useUiHost()
  const backups = host.useBackupsInProgress()
  const isIngestStarting = host.useIngestStartingRecently()
  const { pathname } = useLocation()
  // This return stands after all the hooks, because React needs the same hooks to run on every
  // render.
  if (isIngestStarting || deferringRoute(pathname) || matchPath('/ingestions/:projectId', pathname)) return []
  return backups.map(backupProgressToast)
}

/**
 * The id depends on the project alone, so a toast keeps its identity while its percentage changes.
 */
export function backupProgressToast(backup: BackupInProgress): Toast {
  const { projectId, numDestinations, assetsBackedUp, totalBackups } = backup
  const percentComplete = Math.round(percentOf(assetsBackedUp, totalBackups))
  return {
    id: `backup-progress-${projectId}`,
    type: 'info',
    persistent: true,
    spinner: true,
    content: { messageId: 'ingest.backup.progress', values: { locations: numDestinations, percentComplete } },
  }
}
