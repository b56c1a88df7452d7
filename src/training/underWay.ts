import type { RootState } from '../core/store.ts'
import { selectCachedProfiles } from '../styles/profiles.ts'
import { profileSubmissions } from '../styles/submissions.ts'
import { apcController } from './automatic/controller.ts'
import { submissionsUnderWay } from './model/submissions.ts'

/** Returns the trainings that need this program to keep running. Those that wait for a drive do not. */
export const trainingsUnderWay = (state: RootState) => ({
  ...submissionsUnderWay(
    profileSubmissions.get(),
    selectCachedProfiles(state).flatMap(({ id, missingFolder }) => (missingFolder ? [] : id)),
  ),
  isAutomatic: !apcController.getSnapshot().canQuitApplicationSafely,
})

/** Forgets what was submitted for these presets, but leaves the presets themselves as they are. */
export const forgetSubmissions = (ids: readonly string[]): void =>
  profileSubmissions.set(all => Object.fromEntries(Object.entries(all).filter(([id]) => !ids.includes(id))))
