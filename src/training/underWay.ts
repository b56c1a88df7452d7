import type { RootState } from '../core/store.ts'
import { selectCachedProfiles } from '../styles/profiles.ts'
import { profileSubmissions } from '../styles/submissions.ts'
import { apcController } from './automatic/controller.ts'
import { submissionsUnderWay } from './model/submissions.ts'

/** What of the presets needs this program to go on running. Whatever waits for a drive can wait without it. */
export const trainingsUnderWay = (state: RootState) => ({
  ...submissionsUnderWay(
    profileSubmissions.get(),
    selectCachedProfiles(state).flatMap(({ id, missingFolder }) => (missingFolder ? [] : id)),
  ),
  isAutomatic: !apcController.getSnapshot().canQuitApplicationSafely,
})

/** The preset stays what it is. */
export const forgetSubmissions = (ids: readonly string[]): void =>
  profileSubmissions.set(all => Object.fromEntries(Object.entries(all).filter(([id]) => !ids.includes(id))))
