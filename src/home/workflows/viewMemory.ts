import { windowLeaving } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { memoize } from '../../core/memoize.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import { selectSortOption } from '../../filters/order.ts'
import type { ImagesView } from '../../images/images.ts'
import type { Filters } from '../../images/model/filter.ts'
import type { SortKey } from '../../images/model/sort.ts'
import { selectImage } from '../../images/select.ts'
import type { OpenProject } from '../../projects/model/openProjects.ts'
import type { ProjectViewState } from '../../projects/model/projectsState.ts'
import { saveOpenProjectState } from '../../projects/state.ts'

const REST_MS = 500

/** Returns how a project was left, for the images slice. The filters themselves follow when the images are loaded. */
export function savedView(left: OpenProject): Partial<ImagesView> {
  const { sortKey, sortDirection, sortOption, filtersOpen, savedFilters } = left
  return {
    ...(sortKey && sortDirection && { sortKey, sortDirection }),
    ...(sortOption && { sortOption: sortOption as SortKey }),
    ...(filtersOpen !== undefined && { filtersOpen }),
    ...(savedFilters && { savedFilters: savedFilters as Filters }),
  }
}

const view = memoize(
  (
    projectId: string | null,
    isReady: boolean,
    filters: Filters,
    savedFilters: Filters,
    filtersOpen: boolean,
    sortKey: string,
    sortDirection: 'asc' | 'desc',
    sortOption: SortKey,
  ) =>
    isReady && projectId ? { projectId, filters, savedFilters, filtersOpen, sortKey, sortDirection, sortOption } : null,
)
const selectView = (state: RootState) => {
  const { projectId, isReady, savedFilters, filtersOpen, sortKey, sortDirection } = state.images
  const filters = selectEffectiveFilters(state)
  return view(projectId, isReady, filters, savedFilters, filtersOpen, sortKey, sortDirection, selectSortOption(state))
}

/** Saves how each project is viewed: changes of the view at once, the active image after a pause. */
export function viewMemoryWorkflow(store: AppStore): void {
  let waiting: { projectId: string; payload: ProjectViewState } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const save = () => {
    clearTimeout(timer)
    // does not restore a project that was deleted, or whose user has signed out
    if (waiting && store.getState().projects.projects[waiting.projectId]) store.dispatch(saveOpenProjectState(waiting))
    waiting = undefined
  }
  const note = () => {
    const state = store.getState()
    const now = selectView(state)
    const { activeImageId } = state.viewer
    // the active image may still be that of the previous project
    if (!now || activeImageId === null || !selectImage(state, activeImageId)) return
    const { projectId, ...others } = now
    waiting = { projectId, payload: { ...others, activeImageId } as ProjectViewState }
  }

  observe(store, selectView, (now, before) => {
    if (now?.projectId === before?.projectId) note()
    save()
  })
  observe(
    store,
    state => state.viewer.activeImageId,
    () => {
      note()
      clearTimeout(timer)
      timer = setTimeout(save, REST_MS)
    },
  )
  listen({ actionCreator: windowLeaving, effect: save })
}
