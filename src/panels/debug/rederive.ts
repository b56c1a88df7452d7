import { request } from '../../clients/engine/request.ts'
import { log } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import { isProjectComplete } from '../../projects/model/project.ts'
import { selectActiveProject } from '../../projects/select.ts'
import { toast } from '../../ui/toasts/toast.ts'

/** Finds scenes, duplicates and ranks again from what is already known about the photographs. */
export async function rederiveProject(): Promise<void> {
  const project = selectActiveProject(appStore.getState())
  if (!project) return
  if (!isProjectComplete(project)) return toast.info('This project is still being scanned: nothing was found anew')
  const { error } = await request('rescanProject', { params: { project: project.id }, query: { mode: 'rederive' } })
  if (!error) return
  log.warn('A project could not be scanned again', error)
  toast.error('Failed to rescan project')
}
