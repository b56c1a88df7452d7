/*
 * Asks the engine to create a project from a package file, puts the result into the store and
 * opens its tab. If the request fails, a message appears instead.
 */
import { request } from '../clients/engine/request.ts'
import { appStore } from '../core/store.ts'
import { normalizeProject } from '../projects/model/normalize.ts'
import { projectCreated } from '../projects/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { openProjectTab } from './tabs/open.ts'

/** Opens a file that contains a whole project. */
export async function openPackage(path: string): Promise<void> {
  const attributes = { path, project_type: 'package', generate_previews: false }
  const body = { data: { id: crypto.randomUUID(), type: 'project', attributes } } as const
  const { data, error } = await request('createProject', { body })
  if (error) {
    // The shape of the error is only assumed, so a missing part leads to the general message
    // below.
    const detail = (error.data as { errors?: { detail?: string }[] } | undefined)?.errors?.[0]?.detail
    if (detail) toast.error(detail)
    else toast.error({ messageId: 'toast.projects.openPackageFailed' })
    return
  }
  const project = normalizeProject(data.data)
  // Must come before the tab opens, because project tabs look up their project in the store.
  appStore.dispatch(projectCreated({ project }))
  openProjectTab(project.id, { trigger: 'system_menu' })
}
