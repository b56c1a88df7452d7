/*
 * Keeps the progress of one import and the arrival times of cloud project data in two separate
 * slices. The import counters are set by a direct action or by engine updates about the active
 * project. The cloud times are taken while an action is prepared, and the first one recorded
 * stays.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { ProjectStatus } from './model/project.ts'
import { projectUpdatedFromEngine } from './state.ts'

declare module '../core/store.ts' {
  interface RootState {
    importScreen: ReturnType<typeof importScreen.reducer>
    cloudTiming: ReturnType<typeof cloudTiming.reducer>
  }
}

/** Progress of the project that is being imported. */
export const importScreen = createSlice({
  name: 'importScreen',
  initialState: { activeImportProjectId: null as string | null, assetsProcessed: 0, totalAssetCount: 0 },
  reducers: {
    setActiveImportProjectId(_, { payload }: PayloadAction<{ projectId: string | null }>) {
      // Returning a new object resets both counters, so the new import doesn't start with the
      // numbers of the last one.
      return { activeImportProjectId: payload.projectId, assetsProcessed: 0, totalAssetCount: 0 }
    },
    setActiveImportAssetsProcessed(
      state,
      { payload }: PayloadAction<{ assetsProcessed: number; totalAssetCount: number }>,
    ) {
      Object.assign(state, payload)
    },
  },
  extraReducers: builder =>
    builder.addCase(projectUpdatedFromEngine, (state, { payload: { project } }) => {
      // Updates about other projects must not touch the counters. Once the status is no longer
      // `None`, engine updates leave them as they are. Before that, a count missing from an update
      // becomes 0.
      if (project.id !== state.activeImportProjectId || project.status !== ProjectStatus.None) return
      const { assetsProcessed = 0, totalAssetCount = 0 } = project
      Object.assign(state, { assetsProcessed, totalAssetCount })
    }),
})
export const { setActiveImportProjectId, setActiveImportAssetsProcessed } = importScreen.actions

/** When the data of a cloud project arrived, for the diagnostics panel. */
interface CloudProjectTiming {
  firstDataReturnedAt: number | null
  completedAt: number | null
  assetDataReturnedAt: Record<string, number>
}
const noTiming: CloudProjectTiming = { firstDataReturnedAt: null, completedAt: null, assetDataReturnedAt: {} }
/**
 * Reads the clock in the prepare step because reducers must be pure: replaying the same action
 * gives the same time.
 */
const stamped = <Payload>(payload: Payload) => ({ payload: { ...payload, at: Date.now() } })

export const cloudTiming = createSlice({
  name: 'cloudTiming',
  initialState: { projects: {} as Record<string, CloudProjectTiming> },
  reducers: {
    assetDataReturned: {
      reducer(
        { projects },
        { payload }: PayloadAction<{ projectId: string; assetIds: readonly string[]; at: number }>,
      ) {
        // Here `??=` yields the very object it assigns. Without the clone, the times of one
        // project would be written into the shared `noTiming`.
        const timing = (projects[payload.projectId] ??= structuredClone(noTiming))
        // An asset that returns at 1000 and again at 5000 keeps 1000.
        for (const id of payload.assetIds) timing.assetDataReturnedAt[id] ??= payload.at
        // An empty batch creates the project's entry but doesn't count as first data.
        if (payload.assetIds.length) timing.firstDataReturnedAt ??= payload.at
      },
      prepare: stamped<{ projectId: string; assetIds: readonly string[] }>,
    },
    projectProcessingComplete: {
      reducer({ projects }, { payload }: PayloadAction<{ projectId: string; at: number }>) {
        const timing = (projects[payload.projectId] ??= structuredClone(noTiming))
        timing.completedAt ??= payload.at
      },
      prepare: stamped<{ projectId: string }>,
    },
  },
  selectors: {
    selectCloudTiming: (state, projectId: string): CloudProjectTiming | undefined => state.projects[projectId],
  },
})
export const { assetDataReturned, projectProcessingComplete } = cloudTiming.actions
export const { selectCloudTiming } = cloudTiming.selectors
