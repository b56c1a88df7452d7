import type { PayloadAction, SliceCaseReducers } from '@reduxjs/toolkit'
import { mergeIngestProgress } from '../model/progress.ts'
import type { IncompleteIngestion } from '../model/project.ts'
import type { BackupProgress, ProjectsState } from '../model/projectsState.ts'
import { failRequest, startRequest } from './shared.ts'

/** Copies from cards that are running or were interrupted, and their backups. */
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
      const known = state.incompleteIngestions[ingestion.id] // events can arrive before the answer to the request
      state.incompleteIngestions[ingestion.id] = known ? mergeIngestProgress(ingestion, known) : ingestion
    }
  },
  /** Removes copies once their shoot is open, so that the next copies into it count from zero. */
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
  /** Clears the list, because the engine is about to report which backups are running. */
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
