/*
 * Keeps shared interface state and results from the engine in Redux Toolkit slices, with the
 * selectors that read them. Data comes in as action payloads. Some reducers return a value that
 * replaces their whole state, while others change the draft, from which Immer makes the next
 * state. The selectors expect their slices under the root keys `modals`, `ingestIntro`, `tabBar`
 * and `preload`, so the store has to mount them there; note that the slice behind `modals` is
 * named `modal`.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { ModalRequest } from '../ui/modal/requests.ts'

/** Small slices that several rooms share. */

// ------------------------------------------------------------------------------------------------ dialogs and prompts

export const modal = createSlice({
  name: 'modal',
  initialState: {} as { activeModal?: ModalRequest },
  reducers: {
    // Replaces the whole state, so a second request takes the place of the open dialog. There is
    // no queue, and hiding the second does not bring back the first.
    showModal(_, { payload }: PayloadAction<ModalRequest>) {
      return { activeModal: payload }
    },
    // Leaves `activeModal` absent rather than null. The shortcut tokens in page.tsx depend on this
    // field being empty.
    hideModal: () => ({}),
  },
})
export const { showModal, hideModal } = modal.actions

type WithModal = { modals: { activeModal?: ModalRequest } }
export const selectActiveModal = ({ modals }: WithModal) => modals.activeModal
/** Survey mode compares faces instead of whole images. */
export const selectIsSurveyFacesView = ({ modals: { activeModal } }: WithModal) =>
  activeModal?.type === 'survey-mode' && activeModal.viewType === 'faces'

export interface ShownModal {
  type: string
  /**
   * Further properties are kept as they come, and readers must narrow them from `unknown`.
   */
  [property: string]: unknown
}

/** Dialogs that are shown once. */
export const conditionalModals = createSlice({
  name: 'conditionalModals',
  initialState: { shownModals: [] as ShownModal[] },
  reducers: {
    setShownConditionalModal(state, { payload }: PayloadAction<ShownModal>) {
      // Keeps one entry for each type, the latest at the end: with entries of types a and b, a new
      // a gives b, a.
      state.shownModals = [...state.shownModals.filter(({ type }) => type !== payload.type), payload]
    },
  },
})
export const { setShownConditionalModal } = conditionalModals.actions

/**
 * Holds one project at a time. A later prompt overwrites a pending one, and dismissing clears
 * whichever is there.
 */
export const prompts = createSlice({
  name: 'prompts',
  initialState: { pendingShootTypePromptProjectId: null as string | null },
  reducers: {
    showShootTypePrompt(state, { payload }: PayloadAction<string>) {
      state.pendingShootTypePromptProjectId = payload
    },
    dismissShootTypePrompt(state) {
      state.pendingShootTypePromptProjectId = null
    },
  },
})
export const { showShootTypePrompt, dismissShootTypePrompt } = prompts.actions

/** The introduction to card ingest: to come, drawing attention to its help, or done with. */
export type IngestIntroState = 'pending' | 'active' | 'inactive'
/**
 * The state is a bare string, which cannot be changed as a draft, so the reducer returns the
 * payload. It accepts any step from one state to another.
 */
export const ingestIntro = createSlice({
  name: 'ingestIntro',
  initialState: 'inactive' as IngestIntroState,
  reducers: { ingestIntroChanged: (_, { payload }: PayloadAction<IngestIntroState>) => payload },
})
export const { ingestIntroChanged } = ingestIntro.actions
export const selectIngestIntro = (state: { ingestIntro: IngestIntroState }) => state.ingestIntro

// ------------------------------------------------------------------------------------------------ tabs

export interface Tab {
  id: string
  /** A draft stands for something that does not exist yet. */
  type: 'entity' | 'draft'
  entityType: string
  entityId: string
  /** Shown when the tab gets the focus; null for the entity's own. */
  route: string | null
  hasUpdates?: boolean
}
export interface TabBarState {
  tabs: Tab[]
  /**
   * The `id` of one of the tabs, or null when none is active.
   */
  activeTabId: string | null
}

/** Only the tab manager writes it. */
export const tabBar = createSlice({
  name: 'tabBar',
  initialState: { tabs: [], activeTabId: null } as TabBarState,
  reducers: { setState: (_, { payload }: PayloadAction<TabBarState>) => payload },
})
/**
 * The payload replaces the list and the active id together, so a caller must also pass the part
 * that stays the same.
 */
export const { setState: setTabBarState } = tabBar.actions

/**
 * Gives undefined when no tab is active, and also when the active id matches no tab in the list.
 */
export const selectActiveTab = ({ tabBar }: { tabBar: TabBarState }): Tab | undefined =>
  tabBar.tabs.find(tab => tab.id === tabBar.activeTabId)

// ------------------------------------------------------------------------------------------------ editing programs

export const thirdParty = createSlice({
  name: 'thirdParty',
  initialState: {
    customEditingProgramPaths: {} as Record<string, string>,
    installedPhotoApplicationsAndVersions: {} as Record<string, string>,
  },
  reducers: {
    updateCustomEditingProgramPath(
      state,
      { payload }: PayloadAction<{ editingProgram: string; customEditingProgramPath: string }>,
    ) {
      // Sets the path of one program and leaves the others as they are.
      state.customEditingProgramPaths[payload.editingProgram] = payload.customEditingProgramPath
    },
    updateInstalledPhotoApplications(
      state,
      { payload }: PayloadAction<{ installedPhotoApplicationsAndVersions: Record<string, string> }>,
    ) {
      // Replaces the whole map, so an application that the payload lacks is gone afterwards.
      state.installedPhotoApplicationsAndVersions = payload.installedPhotoApplicationsAndVersions
    },
    removeInstalledPhotoApplication(state, { payload }: PayloadAction<{ application: string }>) {
      // Removing a name that is not in the map changes nothing.
      delete state.installedPhotoApplicationsAndVersions[payload.application]
    },
  },
})
export const { updateCustomEditingProgramPath, updateInstalledPhotoApplications, removeInstalledPhotoApplication } =
  thirdParty.actions

const SHIPS_KEPT = 50
export interface ShipRecord {
  editingProgram: string
  success: boolean
  /** ISO text */
  date: string
}

export const ship = createSlice({
  name: 'ship',
  initialState: { shipHistory: [] as ShipRecord[] },
  reducers: {
    addShipToHistory: {
      // The newest record stands last. Each action adds one record, so one `shift` is enough to
      // hold the limit: the 51st record pushes out the oldest.
      reducer(state, { payload }: PayloadAction<ShipRecord>) {
        state.shipHistory.push(payload)
        if (state.shipHistory.length > SHIPS_KEPT) state.shipHistory.shift()
      },
      // The time is read here and not in the reducer, which must give the same state whenever the
      // same action is applied.
      prepare: (record: Omit<ShipRecord, 'date'>) => ({ payload: { ...record, date: new Date().toISOString() } }),
    },
  },
})
export const { addShipToHistory } = ship.actions

// ------------------------------------------------------------------------------------------------ found by the engine

/** The best photographs of a shoot: one of each group of alike ones is promoted. */
export interface ShootHighlights {
  projectId: string
  undesirableFloor: number
  enabled: boolean
  totalSceneCount: number
  scoredSceneCount: number
  eligibleSceneCount: number
  droppedSceneCount: number
  groups: { id: string; primaryAssetId: string; memberAssetIds: string[] }[]
}

/**
 * An invalidation raises the count and sets `refreshing`, while the former highlights stay in
 * place. The refresh ends in one of three ways: new highlights arrive, they are cleared, or it is
 * abandoned.
 */
export const shootHighlights = createSlice({
  name: 'shootHighlights',
  initialState: { highlights: null as ShootHighlights | null, invalidationCount: 0, refreshing: false },
  reducers: {
    setShootHighlights(state, { payload }: PayloadAction<ShootHighlights>) {
      state.highlights = payload
      state.refreshing = false
    },
    // Leaves `invalidationCount` alone, so clearing does not look like a new invalidation.
    shootHighlightsCleared(state) {
      state.highlights = null
      state.refreshing = false
    },
    /** The loader fetches them again when the count changes. */
    shootHighlightsInvalidated(state) {
      // The number itself means nothing; only the difference counts. Two invalidations in a row
      // take it from 2 to 4.
      state.invalidationCount++
      state.refreshing = true
    },
    // Keeps the highlights from before the refresh, if there are any.
    shootHighlightsRefreshAbandoned(state) {
      state.refreshing = false
    },
  },
})
export const {
  setShootHighlights,
  shootHighlightsCleared,
  shootHighlightsInvalidated,
  shootHighlightsRefreshAbandoned,
} = shootHighlights.actions

/** The engine has answered once: true for the rest of the run. */
export const preload = createSlice({
  name: 'preload',
  initialState: { quorrinReady: false },
  reducers: { markQuorrinReady: () => ({ quorrinReady: true }) },
})
/**
 * Dispatched by `start` in page.tsx once the projects are fetched and the unsaved edits restored.
 * No action sets the flag back.
 */
export const { markQuorrinReady } = preload.actions
export const selectQuorrinReady = (state: { preload: { quorrinReady: boolean } }) => state.preload.quorrinReady
