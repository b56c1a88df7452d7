/*
 * Keeps, for each project, the list of presets on offer, one style for the project as a whole and
 * the styles that single images have of their own. An image's own entry goes before the project's
 * style, and an entry of `noPresetId` counts as a choice too. Reducers change images through
 * `styleImages` or `changeOwnStyles`, and clear a style that goes away through `dropStyle`. Two
 * more reducers listen to actions from elsewhere, for a change of the active image and for deleted
 * projects.
 */
import { createSlice, current, isDraft, type PayloadAction } from '@reduxjs/toolkit'
import { projectsDeleted } from '../core/actions.ts'
import { getById, type IdMap, putId } from '../core/idMap.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { type OwnStyles, withImages, withOtherStyle, withoutImages, withoutStyle } from './model/ownStyles.ts'

declare module '../core/store.ts' {
  interface RootState {
    preEdit: PreEditState
  }
}

/** Stands for "no style" wherever a style id is kept. */
export const noPresetId = 'no-preset'

/** The styles that the images of each project are shown and edited with. */
export interface PreEditState {
  settings: { enabled: boolean }
  /** Style ids in the photographer's order, never `noPresetId`. */
  appliedPresetIdsByProject: Record<string, string[]>
  /** The list that the photographer changed last: new projects start with it. */
  lastSelectedPresetIds: string[] | null
  /** Keyed by project: the images that have a style of their own. */
  assetStylesByProject: Record<string, IdMap<string>>
  /**
   * The style for images without an entry of their own. It may be missing, and it becomes
   * `noPresetId` when that style is deleted.
   */
  activeStyleIdByProject: Record<string, string>
  lastOpenedProjectId: string | null
  /** The style under the pointer in the panel. It is shown until another photograph or preset is chosen. */
  hoveredStyleId: string | null
  /** The style that returns when "no style" is switched off. */
  toggleReturnStyleIdByProject: Record<string, string>
}

const preEditInitialState: PreEditState = {
  settings: { enabled: true },
  appliedPresetIdsByProject: {},
  lastSelectedPresetIds: null,
  assetStylesByProject: {},
  activeStyleIdByProject: {},
  lastOpenedProjectId: null,
  hoveredStyleId: null,
  toggleReturnStyleIdByProject: {},
}

/**
 * The default `{}` lets a reducer that needs nothing but the project write plain `OfProject`.
 */
type OfProject<Rest = {}> = PayloadAction<{ projectId: string } & Rest>

export const preEdit = createSlice({
  name: 'preEdit',
  initialState: preEditInitialState,
  reducers: {
    setEnabled(state, { payload }: PayloadAction<boolean>) {
      state.settings.enabled = payload
    },
    seedAppliedPresets(
      state,
      { payload: { projectId, presetIds, primaryId } }: OfProject<{ presetIds?: string[]; primaryId?: string }>,
    ) {
      // An empty list is truthy too, so a project whose presets were all removed is not filled
      // again.
      if (state.appliedPresetIdsByProject[projectId]) return
      // An empty `presetIds` counts as given. Only when it is left out does the photographer's
      // last list step in.
      const seed = presetIds ?? state.lastSelectedPresetIds ?? []
      state.appliedPresetIdsByProject[projectId] = seed.filter(id => id !== noPresetId)
      if (primaryId) state.activeStyleIdByProject[projectId] = primaryId
    },
    /** Restores what the engine kept of a project that is unknown here, after signing out or clearing the cache. */
    stylesRecalled(
      state,
      {
        payload: { projectId, presetIds, primaryId, own },
      }: OfProject<{ presetIds: string[]; primaryId: string; own: OwnStyles }>,
    ) {
      // A list that is already here wins, and then none of the three recalled values is taken
      // over.
      if (state.appliedPresetIdsByProject[projectId]) return
      state.appliedPresetIdsByProject[projectId] = presetIds
      state.activeStyleIdByProject[projectId] = primaryId
      state.assetStylesByProject[projectId] = own
    },
    projectOpened(state, { payload }: OfProject) {
      state.lastOpenedProjectId = payload.projectId
    },

    addToApplied(state, { payload: { projectId, styleId } }: OfProject<{ styleId: string }>) {
      const applied = (state.appliedPresetIdsByProject[projectId] ??= [])
      if (applied.includes(styleId)) return
      applied.push(styleId)
      // A new array, so that the project and the defaults for new projects don't hold the same
      // one.
      state.lastSelectedPresetIds = [...applied]
    },
    removeFromApplied(state, { payload: { projectId, styleId } }: OfProject<{ styleId: string }>) {
      const applied = (state.appliedPresetIdsByProject[projectId] ??= [])
      // Without this check, `indexOf` would give -1 for an unknown style and `splice` would remove
      // the last preset instead.
      if (!applied.includes(styleId)) return
      applied.splice(applied.indexOf(styleId), 1)
      state.lastSelectedPresetIds = [...applied]
      dropStyle(state, projectId, styleId)
    },
    /** Removes deleted styles from every project. Images that had one then have none, because nobody chose another. */
    stylesDeleted(state, { payload }: PayloadAction<readonly string[]>) {
      const left = (ids: string[]) => ids.filter(id => !payload.includes(id))
      // `&&=` leaves null as it is, which still means that no list has been chosen.
      state.lastSelectedPresetIds &&= left(state.lastSelectedPresetIds)
      const { appliedPresetIdsByProject: applied, assetStylesByProject, activeStyleIdByProject: active } = state
      // The keys of all three records are joined, because a project can have a style or styled
      // images without having a list.
      for (const projectId of Object.keys({ ...applied, ...assetStylesByProject, ...active })) {
        // Read before the loop, since `dropStyle` deletes the active entry. Without an active
        // style the first preset counts: with ['a', 'b'] and 'a' deleted, the project gets
        // `noPresetId` and does not move on to 'b'.
        const ofProject = active[projectId] ?? applied[projectId]?.[0]
        for (const styleId of payload) {
          // This has to come before `dropStyle`, which would otherwise take the images' entries
          // away and leave them to the project's style.
          changeOwnStyles(state, projectId, own => withOtherStyle(own, styleId, noPresetId))
          dropStyle(state, projectId, styleId)
        }
        if (ofProject && payload.includes(ofProject)) active[projectId] = noPresetId
        if (applied[projectId]) applied[projectId] = left(applied[projectId])
      }
    },
    reorderApplied(
      state,
      { payload: { projectId, fromIndex, toIndex } }: OfProject<{ fromIndex: number; toIndex: number }>,
    ) {
      const applied = state.appliedPresetIdsByProject[projectId]
      const moved = applied?.[fromIndex]
      // An index outside the list, negative ones included, leaves the order untouched.
      if (!applied || moved === undefined || applied[toIndex] === undefined) return
      applied.splice(fromIndex, 1)
      // `toIndex` is the place in the finished list. Moving 0 to 2 in ['a', 'b', 'c'] first leaves
      // ['b', 'c'] and then gives ['b', 'c', 'a'].
      applied.splice(toIndex, 0, moved)
      state.lastSelectedPresetIds = [...applied]
    },

    setActivePreset(
      state,
      {
        payload: { projectId, styleId, assetId, selectedAssetIds },
      }: OfProject<{ styleId: string; assetId: string; selectedAssetIds?: readonly string[] }>,
    ) {
      styleImages(state, projectId, styleId, assetId, selectedAssetIds)
    },
    /** Switches between the image's style and no style. */
    toggleNoPreset(
      state,
      {
        payload: { projectId, assetId, projectDefaultPresetId },
      }: OfProject<{ assetId: string; projectDefaultPresetId: string }>,
    ) {
      const current = getById(state.assetStylesByProject[projectId] ?? {}, assetId) ?? projectDefaultPresetId
      if (current !== noPresetId) {
        // Remembered for the project, not the image: "no style" switched off on another image
        // brings back this same style.
        state.toggleReturnStyleIdByProject[projectId] = current
        return styleImages(state, projectId, noPresetId, assetId)
      }
      // The remembered style comes first, then the project's default, then the first preset of the
      // list. With nothing remembered, a default of `noPresetId` and the list ['a', 'b'], the
      // result is 'a'. With an empty list nothing changes.
      const back =
        state.toggleReturnStyleIdByProject[projectId] ??
        (projectDefaultPresetId !== noPresetId
          ? projectDefaultPresetId
          : state.appliedPresetIdsByProject[projectId]?.[0])
      if (!back) return
      delete state.toggleReturnStyleIdByProject[projectId]
      styleImages(state, projectId, back, assetId)
    },
    cycleActivePreset(
      state,
      {
        payload: { projectId, assetId, direction, selectedAssetIds, projectDefaultPresetId },
      }: OfProject<{
        assetId: string
        direction: 'forward' | 'back'
        selectedAssetIds: readonly string[]
        projectDefaultPresetId: string
      }>,
    ) {
      const applied = state.appliedPresetIdsByProject[projectId]
      if (!applied?.length) return
      // The style of this one image decides the step, and the whole selection then takes the same
      // next style.
      const current = getById(state.assetStylesByProject[projectId] ?? {}, assetId) ?? projectDefaultPresetId
      const forward = direction === 'forward'
      const at = applied.indexOf(current)
      // The remainder keeps its sign, and `at` counts negative places from the end. In a list of
      // three, forward from 2 gives 3 % 3 = 0, and back from 0 gives -1, the last. A style that is
      // not in the list leads to the first or the last.
      const next = at < 0 ? (forward ? 0 : -1) : (at + (forward ? 1 : -1)) % applied.length
      styleImages(state, projectId, applied.at(next)!, assetId, selectedAssetIds)
    },
    applyPresetToAll(
      state,
      { payload: { projectId, styleId, imageIds } }: OfProject<{ styleId: string; imageIds: readonly string[] }>,
    ) {
      state.activeStyleIdByProject[projectId] = styleId
      state.hoveredStyleId = null
      // The listed images lose their own entries and so follow the project's new style. Images
      // that are not in `imageIds` keep theirs.
      changeOwnStyles(state, projectId, own => withoutImages(own, imageIds))
    },

    setHoveredStyleId(state, { payload }: PayloadAction<string | null>) {
      state.hoveredStyleId = payload
    },
  },
  extraReducers: builder => {
    builder.addCase(setActiveImageId, state => {
      state.hoveredStyleId = null
    })
    // `lastSelectedPresetIds` stays, because it belongs to no single project and the next new one
    // starts with it.
    builder.addCase(projectsDeleted, (state, { payload }) => {
      for (const id of payload.ids) {
        delete state.appliedPresetIdsByProject[id]
        delete state.assetStylesByProject[id]
        delete state.activeStyleIdByProject[id]
        delete state.toggleReturnStyleIdByProject[id]
        if (state.lastOpenedProjectId === id) state.lastOpenedProjectId = null
      }
    })
  },
})
export const preEditActions = preEdit.actions

/** Removes the style from everything the project keeps, except its list of presets. */
function dropStyle(state: PreEditState, projectId: string, styleId: string): void {
  changeOwnStyles(state, projectId, own => withoutStyle(own, styleId))
  if (state.activeStyleIdByProject[projectId] === styleId) delete state.activeStyleIdByProject[projectId]
  if (state.toggleReturnStyleIdByProject[projectId] === styleId) delete state.toggleReturnStyleIdByProject[projectId]
  if (state.hoveredStyleId === styleId) state.hoveredStyleId = null
}

/** When several images are selected, a change to one of them changes all. */
function styleImages(
  state: PreEditState,
  projectId: string,
  styleId: string,
  id: string,
  selected?: readonly string[],
) {
  state.hoveredStyleId = null
  // With two or more selected, only `selected` is used, so it must contain `id` for that image to
  // change. A selection of one is ignored in favour of `id`.
  if (selected && selected.length > 1) changeOwnStyles(state, projectId, own => withImages(own, selected, styleId))
  else putId((state.assetStylesByProject[projectId] ??= {}), id, styleId)
}

/**
 * Changes the styles of thousands of images at once. It works on plain data, because drafts of each would take seconds.
 */
function changeOwnStyles(state: PreEditState, projectId: string, change: (own: OwnStyles) => OwnStyles): void {
  const own = state.assetStylesByProject[projectId]
  // `current` throws on anything but a draft. When one reducer calls this repeatedly, as
  // `stylesDeleted` does, the value is already plain after the first assignment.
  const changed = change(own && isDraft(own) ? current(own) : (own ?? {}))
  // A project without an entry doesn't get an empty one, but an existing entry may become empty.
  if (own || Object.keys(changed).length) state.assetStylesByProject[projectId] = changed
}
