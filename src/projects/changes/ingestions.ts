import type { PayloadAction, SliceCaseReducers } from '@reduxjs/toolkit'
import { mergeIngestProgress } from '../model/progress.ts'
import type { IncompleteIngestion } from '../model/project.ts'
import type { BackupProgress, ProjectsState } from '../model/projectsState.ts'
import { failRequest, startRequest } from './shared.ts'

/** Copies from cards that are under way or were broken off, and their backups. */
export const ingestionChanges = {
  fetchIncompleteIngestions: startRequest,
  incompleteIngestionsFetched(
    state,
    { payload }: PayloadAction<{ incompleteIngestions: readonly IncompleteIngestion[] }>,
  ) {
    state.isFetching = false
    state.incompleteIngestions = Object.fromEntries(
      payload.incompleteIngestions.map(fetched => [
        fetched.id,
        { ...state.incompleteIngestions[fetched.id], problem: undefined, unreadable: undefined, ...fetched },
      ]),
    )
  },
  incompleteIngestionsFetchFailed: failRequest,
  ingestionsStarted(state, { payload }: PayloadAction<readonly IncompleteIngestion[]>) {
    for (const ingestion of payload) {
      const heard = state.incompleteIngestions[ingestion.id] // events can be faster than the answer to the order
      state.incompleteIngestions[ingestion.id] = heard ? mergeIngestProgress(ingestion, heard) : ingestion
    }
  },
  /** Their shoot is open: the next copies into it count from zero. */
  ingestionsForgotten(state, { payload }: PayloadAction<readonly string[]>) {
    for (const id of payload) delete state.incompleteIngestions[id]
  },
  ingestionStatusUpdated(state, { payload }: PayloadAction<IncompleteIngestion>) {
    mergeIngestion(state, payload)
  },
  backupProgressUpdated(
    state,
    { payload: { projectId, ...progress } }: PayloadAction<{ projectId: string } & BackupProgress>,
  ) {
    state.backupsInProgress[projectId] = progress
  },
  /** The engine tells anew which of them are under way. */
  backupsForgotten(state) {
    state.backupsInProgress = {}
  },
  backupFinished(state, { payload }: PayloadAction<{ projectId: string }>) {
    delete state.backupsInProgress[payload.projectId]
  },
  setIngestStarting(state, { payload }: PayloadAction<{ since: number }>) {
    state.ingestStartingSince = payload.since
  },
  clearIngestStarting(state) {
    state.ingestStartingSince = null
  },
} satisfies SliceCaseReducers<ProjectsState>

function mergeIngestion(state: ProjectsState, ingestion: IncompleteIngestion) {
  state.incompleteIngestions[ingestion.id] = mergeIngestProgress(state.incompleteIngestions[ingestion.id], ingestion)
}
