/*
 * Adjusts projects to a transfer of photographs: it creates one for the destination, gives the
 * source a new path, or changes nothing. A created project gets its presets once its photographs
 * are listed, and the caller waits for this only for a limited time.
 */
import { until } from '../../core/observe.ts'
import { appStore } from '../../core/store.ts'
import { selectGeneratePreviewsActive } from '../../preferences/select.ts'
import { isProjectListed, type Project } from '../../projects/model/project.ts'
import { createProjectOf, updateProjectAttributes } from '../../projects/requests.ts'
import { selectProjectById } from '../../projects/select.ts'
import { setProjectCreationFlowProjectId } from '../../projects/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { readImages } from '../../viewer/readImages.ts'
import type { TransferArguments } from '../model/operations.ts'
import { keepPresets, type PresetsByPath } from './keptPresets.ts'

interface Action extends Pick<TransferArguments, 'destination' | 'projectAction'> {
  source: Project | undefined
  presets: PresetsByPath
}

/** Returns the id of the project that was created for the destination, if one was. */
export async function applyProjectAction(action: Action): Promise<string | null> {
  const { destination, projectAction, source } = action
  const { path } = tessaryApi.fileHelper
  if (projectAction === 'create') return await createProjectFromDestination(action)
  if (source && projectAction === 'changeSourceToDestination')
    await updateProjectAttributes({ id: source.id, attributes: { path: destination } })
  // A source at /a/shoot/picks gets the path /a/shoot.
  if (source && projectAction === 'changeSourceToParent')
    await updateProjectAttributes({ id: source.id, attributes: { path: path.dirname(source.path) } })
  return null
}

/** The longest wait until the new project's photographs are listed and have their presets. */
const LISTED_WITHIN_MS = 5000

async function createProjectFromDestination({ destination: path, source, presets }: Action): Promise<string | null> {
  const folder = tessaryApi.fileHelper.path.basename(path)
  // A source named Coast and the destination /x/best give the name "Coast - best".
  const { data, error } = await createProjectOf({
    name: source ? `${source.name} - ${folder}` : folder,
    path,
    generatePreviews: selectGeneratePreviewsActive(appStore.getState()),
    skipIngestSuggestion: true,
  })
  if (error) {
    toast.error({ messageId: 'toast.projects.createFailed' }, { survivesNavigation: true })
    return null
  }
  const { isKnown, project } = data
  const { id } = project
  appStore.dispatch(setProjectCreationFlowProjectId({}))
  // The wait goes on while the selector returns undefined, hence the last operand in place of
  // false. A project that has disappeared ends it too, as it would never be listed.
  const isListed = until(appStore, state => {
    const project = selectProjectById(state, id)
    return !project || isProjectListed(project) || undefined
  })
  const isReady = isListed.then(async () => {
    if (isKnown) await readImages(id) // the shoot on the screen may have followed its photographs to this folder
    await keepPresets(id, presets)
  })
  // The race cancels nothing. After five seconds the id is returned, while isReady continues in
  // the background and can still give presets to photographs that are listed later.
  await Promise.race([isReady, new Promise(resolve => setTimeout(resolve, LISTED_WITHIN_MS))])
  return id
}
