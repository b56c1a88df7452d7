import { request } from '../clients/engine/request.ts'
import { listen } from '../core/listeners.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectAutoArchiveProjects } from '../preferences/select.ts'
import type { Project } from '../projects/model/project.ts'
import { selectAutoArchiveCandidateIds } from '../projects/select.ts'
import { fetchProjects, projectScanEnded, projectsFetched, startProjectScanRequest } from '../projects/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { folderQuestion } from './folderQuestion.ts'
import { SOURCE_PROBLEM_TEXTS, sourceProblem } from './model/sourceProblem.ts'

/** Archives shoots. All their data is kept. */
export async function archiveProjects({
  projectIds,
  failSilently = false,
}: {
  projectIds: readonly string[]
  failSilently?: boolean
}): Promise<void> {
  const many = projectIds.length > 1
  for (const project of projectIds) {
    const { error } = await request('archiveProject', { params: { project } })
    if (!error) continue
    log.error('A project could not be archived', { project, error })
    if (!failSilently)
      toast.error({ messageId: many ? 'toast.projects.archiveFailedMany' : 'toast.projects.archiveFailed' })
    return
  }
  appStore.dispatch(fetchProjects())
  if (many) toast.success({ messageId: 'toast.projects.archivedMany', values: { count: projectIds.length } })
  else toast.success({ messageId: 'toast.projects.archived' })
}

/**
 * Archives shoots that nobody has opened for a long time, while the home page is shown. It waits until the list has
 * been read again, because the page's own record of the last visit may be outdated. Returns a function that stops it.
 */
export function archiveUnusedProjects(): () => void {
  let seen = ''
  let isRunning = false
  return listen({
    actionCreator: projectsFetched,
    async effect(_, { getState }) {
      const projectIds = selectAutoArchiveCandidateIds(getState())
      if (isRunning || seen === projectIds.join()) return
      seen = projectIds.join()
      if (!projectIds.length || !selectAutoArchiveProjects(getState())) return
      isRunning = true
      await archiveProjects({ projectIds, failSilently: true })
      isRunning = false
    },
  })
}

/** Unarchives a shoot. If its photographs are no longer in its folder, the photographer is asked where they are. */
export async function restoreProjectFromArchive({ id, path }: Pick<Project, 'id' | 'path'>): Promise<void> {
  const [, files] = await tessaryApi.fileSystem.getFilesFromPath(path)
  const scan = () => appStore.dispatch(startProjectScanRequest({ projectId: id, isRescan: true }))
  const endScan = () => {
    appStore.dispatch(projectScanEnded({ projectId: id }))
    appStore.dispatch(fetchProjects())
  }
  if (files?.length) scan()
  let error = files?.length ? (await request('rescanProject', { params: { project: id } })).error : undefined
  if (!files?.length || (error && sourceProblem(error))) {
    const folder = await folderQuestion.ask?.()
    if (!folder) return endScan()
    scan()
    const data = { type: 'project', id, attributes: { path: folder } } as const
    // the engine then scans it by itself
    error = (await request('updateProject', { params: { project: id }, body: { data } })).error
  }
  if (error) {
    log.error('A project could not be restored', { project: id, error })
    const problem = sourceProblem(error)
    toast.error({ messageId: problem ? SOURCE_PROBLEM_TEXTS[problem] : 'toast.projects.restoreFailed' })
    return endScan()
  }
  toast.success({ messageId: 'toast.projects.restored' })
  appStore.dispatch(fetchProjects())
}
