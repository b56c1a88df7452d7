/*
 * Defines two slices of the store: the editing programs with their paths, and a short history of
 * shipments. The module declaration adds both to `RootState`, so selectors elsewhere can read them
 * with types.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { InstalledPhotoApp } from '../shell/channels.ts'

declare module '../core/store.ts' {
  interface RootState {
    thirdParty: ReturnType<typeof thirdParty.reducer>
    ship: { shipHistory: ShipRecord[] }
  }
}

export const thirdParty = createSlice({
  name: 'thirdParty',
  initialState: {
    customEditingProgramPaths: {} as Record<string, string>,
    /** Keyed by program id, and searched for again at each start. */
    installedPhotoApplicationsAndVersions: {} as Record<string, InstalledPhotoApp>,
  },
  reducers: {
    updateCustomEditingProgramPath(
      state,
      { payload }: PayloadAction<{ editingProgram: string; customEditingProgramPath: string }>,
    ) {
      state.customEditingProgramPaths[payload.editingProgram] = payload.customEditingProgramPath
    },
    updateInstalledPhotoApplications(
      state,
      { payload }: PayloadAction<{ installedPhotoApplicationsAndVersions: Record<string, InstalledPhotoApp> }>,
    ) {
      // Replaces the whole record, so a program that has been removed disappears. Paths the
      // photographer picked are kept apart and survive this.
      state.installedPhotoApplicationsAndVersions = payload.installedPhotoApplicationsAndVersions
    },
  },
})
export const { updateCustomEditingProgramPath, updateInstalledPhotoApplications } = thirdParty.actions

const SHIPS_KEPT = 50
interface ShipRecord {
  editingProgram: string
  success: boolean
  /** An ISO date. */
  date: string
}

export const ship = createSlice({
  name: 'ship',
  initialState: { shipHistory: [] as ShipRecord[] },
  reducers: {
    addShipToHistory: {
      reducer(state, { payload }: PayloadAction<ShipRecord>) {
        state.shipHistory.push(payload)
        // Entries come one at a time, so dropping one is enough: the 51st pushes out the oldest.
        if (state.shipHistory.length > SHIPS_KEPT) state.shipHistory.shift()
      },
      // The date is taken here because a reducer must be pure and give the same state for the same
      // action.
      prepare: (record: Omit<ShipRecord, 'date'>) => ({ payload: { ...record, date: new Date().toISOString() } }),
    },
  },
})
export const { addShipToHistory } = ship.actions
