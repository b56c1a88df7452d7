import { closeProject, openProjectReady, projectActivated } from '../../core/actions.ts'
import { finishNow } from '../../core/afterPaint.ts'
import { type AnalyticsEvent, trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { listen } from '../../core/listeners.ts'
import { type ProjectView, viewRoute } from '../../core/routes.ts'
import { appStore, type RootState } from '../../core/store.ts'
import { selectToolbarFilterTypes } from '../../filters/counts.ts'
import { selectCaptureTimeSortField, selectSortOption } from '../../filters/order.ts'
import { viewRestored } from '../../images/images.ts'
import { selectActiveImageId, selectImage } from '../../images/select.ts'
import { selectDefaultSortOrder, selectDefaultView } from '../../preferences/select.ts'
import { setCurrentProjectCreationId } from '../../projects/creation.ts'
import { isProjectEntry } from '../../projects/model/openProjects.ts'
import { isMetadataRead } from '../../projects/model/project.ts'
import { waitForProjectDiscovered } from '../../projects/requests.ts'
import { selectActiveProject, selectActiveProjectId, selectProjectById } from '../../projects/select.ts'
import { openProject } from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { showImage } from '../../viewer/moves.ts'
import { readImages } from '../../viewer/readImages.ts'
import { recallImages } from './imagesMemory.ts'
import { savedView } from './viewMemory.ts'

/** Loads the photographs when the tab of a project opens, and shows them in the last used view. */
export function openProjectImagesWorkflow(): void {
  listen({
    actionCreator: openProject,
    async effect({ payload: { projectId, trigger = 'menu_click', individualFileSelected } }) {
      const state = appStore.getState()
      const view = selectViewToOpen(state, projectId)
      setCurrentProjectCreationId(undefined)
      const shown = showProject(projectId, { trigger })
      appHistory.replace(viewRoute(view), individualFileSelected && { individualFileSelected })
      if ((await shown) !== 'failed') return
      toast.error({ messageId: 'toast.projects.openFailed' }, { survivesNavigation: true })
      if (selectActiveProject(appStore.getState())?.id === projectId)
        tabManager.blur({ trigger: 'project_open_failed' })
      else appStore.dispatch(closeProject({ id: projectId }))
    },
  })
}

/** Returns the view in which the photographer left the project, if it has something to show. */
export function selectViewToOpen(state: RootState, projectId: string): ProjectView {
  const entry = state.projects.openProjects[projectId]
  const left = (isProjectEntry(entry) && entry.lastView) || selectDefaultView(state)
  const project = selectProjectById(state, projectId)
  return left !== 'scenes' || (project && isMetadataRead(project)) ? left : 'loupe'
}

type Opening = 'shown' | 'failed' /** Another project was requested in the meantime. */ | 'left'

interface Showing {
  trigger?: string
  /** Whether the images may have changed, so that they must be read again. */
  isChanged?: boolean
}

/** The latest opening, whether finished or not. */
let opening: { id: string; done: Promise<Opening> } | undefined

/** Opens a project as it was left: with the same image, filters and order. */
export function showProject(id: string, { trigger, isChanged = false }: Showing = {}): Promise<Opening> {
  const isActive = () => selectActiveProjectId(appStore.getState()) === id
  if (opening?.id === id && isActive() && !isChanged) return opening.done
  const mine = { id, done: Promise.resolve<Opening>('left') }
  opening = mine
  mine.done = restoreProjectView(id, { trigger, isChanged }, () => opening === mine && isActive())
  return mine.done
}

async function restoreProjectView(
  id: string,
  { trigger, isChanged }: Showing,
  isWanted: () => boolean,
): Promise<Opening> {
  finishNow() // finishes the work of the last key press, which belongs to the previous project
  const before = appStore.getState().images
  appStore.dispatch(projectActivated({ id, trigger }))
  const entry = appStore.getState().projects.openProjects[id]
  const left = isProjectEntry(entry) ? entry : undefined
  const show = (selection?: readonly string[]) => {
    const image = left?.activeImageId ? selectImage(appStore.getState(), left.activeImageId) : undefined
    // must come before the filters: if they hide the image, its neighbour becomes active
    if (image && !selectActiveImageId(appStore.getState())) showImage(image, 'adhoc', 'adhoc', selection)
    const projectFilters = left?.filtersOpen ? left.filters : undefined
    const activeFilters = selectToolbarFilterTypes(appStore.getState())
    appStore.dispatch(openProjectReady({ id, activeFilters, projectFilters }))
    trackAnalyticsEvent(initialSortKeyEvent, id)
  }
  // fixes the default order when a project is first opened, so that a changed preference affects only later shoots
  const usual = { sortOption: selectSortOption(appStore.getState()) }
  appStore.dispatch(viewRestored(left ? { ...usual, ...savedView(left) } : usual))
  const isHere = before.projectId === id && before.isReady && !before.imagesLoading
  if (isHere) show()
  const isKnown = isHere || recallImages(id, show)
  if (isHere && !isChanged) return 'shown'
  if (isKnown && !isChanged) {
    void readImages(id)
    return 'shown'
  }

  if (!selectProjectById(appStore.getState(), id)?.assetCount) await waitForProjectDiscovered(id)
  if (!isWanted()) return 'left'
  const isRead = await readImages(id)
  if (!isWanted()) return 'left'
  if (isKnown) return 'shown'
  if (!isRead) return 'failed'
  show()
  return 'shown'
}

const timesKnown = { captureTimestamp: 'complete', pseudoCaptureIndex: 'heuristic', filename: 'none' }
const initialSortKeyEvent = (state: RootState, projectId: string): AnalyticsEvent => ({
  topic: 'initial_sort_key',
  data: {
    sort_key: selectDefaultSortOrder(state) === 'filename' ? 'file_name' : 'capture_time',
    capture_time_sort_progress: timesKnown[selectCaptureTimeSortField(state)],
    project_id: projectId,
  },
})
