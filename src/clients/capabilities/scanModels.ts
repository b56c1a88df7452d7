/*
 * Stores how far each scan model has loaded and derives one progress figure from it. States come
 * in bulk after a resync or singly from an event, and both callers normalize them first.
 */
import { createSelector, createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { type LoadStatus, SCAN_MODELS } from '../../../platform/engine/contract.ts'

declare module '../../core/store.ts' {
  interface RootState {
    scanModels: ReturnType<typeof scanModels.reducer>
  }
}

export function isScanModelName(value: unknown): value is (typeof SCAN_MODELS)[number] {
  return (SCAN_MODELS as readonly unknown[]).includes(value)
}

export function normalizeScanModelLoadState(value: unknown): LoadStatus {
  return value === 'loading' || value === 'loaded' || value === 'failed' ? value : 'not_loaded'
}

/** The models that a scan of images loads one after another. */
export const scanModels = createSlice({
  name: 'scanModels',
  initialState: { loadStatus: {} as Partial<Record<string, LoadStatus>> },
  reducers: {
    scanModelsResynced(state, { payload }: PayloadAction<Record<string, LoadStatus>>) {
      // Merges instead of replacing: a model that the payload leaves out, for example because an
      // event about it was newer, keeps its state.
      Object.assign(state.loadStatus, payload)
    },
    scanModelChanged(state, { payload }: PayloadAction<{ name: string; loadStatus: LoadStatus }>) {
      state.loadStatus[payload.name] = payload.loadStatus
    },
  },
})
export const { scanModelsResynced, scanModelChanged } = scanModels.actions

export const selectScanModelsProgress = createSelector(
  [(state: { scanModels: ReturnType<typeof scanModels.reducer> }) => state.scanModels.loadStatus],
  loadStatus => {
    const wanted = SCAN_MODELS.map(name => loadStatus[name]).filter(status => status && status !== 'not_loaded')
    // A failed model counts as processed, so that progress can still reach its total. With one
    // model loaded, one failed, one loading and one not loaded, this gives 2 of 3.
    return { processed: wanted.filter(status => status !== 'loading').length, total: wanted.length }
  },
)
