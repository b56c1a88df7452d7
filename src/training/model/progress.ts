import type { Profile } from '../../styles/profiles.ts'
import { remainingTimeText } from './trainingPhase.ts'

export type ApcProgressStep = 'analyzing' | 'preprocessing' | 'uploading' | 'training'

/** A style in the making, with the progress of three steps in percent. */
export interface ObservedProfile extends Profile {
  editTrainingPreprocessingProgress: number
  editTrainingUploadProgress: number
  editModelDownloadProgress: number
  /** The time until all photographs have been processed. */
  remainingSeconds?: number
}

/** Returns the mean progress of the styles. */
export function aggregateProfilesProgress(profiles: readonly ObservedProfile[]) {
  const mean = (percentage: (profile: ObservedProfile) => number) =>
    toPercentage(profiles.reduce((sum, profile) => sum + percentage(profile), 0) / Math.max(profiles.length, 1))
  return {
    aggregatePreprocessingProgress: mean(profile => profile.editTrainingPreprocessingProgress),
    aggregateUploadProgress: mean(profile => profile.editTrainingUploadProgress),
    aggregateModelDownloadProgress: mean(profile => profile.editModelDownloadProgress),
  }
}

/** Returns the remaining time for all styles, as texts show it. Most of it is for processing shared photographs. */
export function remainingTimeOf(profiles: readonly ObservedProfile[]): string {
  const looking = profiles.filter(profile => profile.editTrainingPreprocessingProgress < 100)
  if (!looking.length) return 'lessThanOneMinute'
  const farthest = Math.max(...looking.map(profile => profile.editTrainingPreprocessingProgress))
  const seconds = looking.flatMap(({ remainingSeconds }) => remainingSeconds ?? [])
  return remainingTimeText(seconds.length ? Math.max(...seconds) : undefined, farthest, 100)
}

/** Returns the step that follows `current`, or undefined to stay. */
export function nextProgressStep(
  profiles: readonly ObservedProfile[],
  current: ApcProgressStep | null,
): ApcProgressStep | undefined {
  if (!profiles.length) return current ? undefined : 'analyzing'
  const { aggregatePreprocessingProgress, aggregateUploadProgress } = aggregateProfilesProgress(profiles)
  const next =
    aggregateUploadProgress === 100
      ? 'training'
      : aggregatePreprocessingProgress === 100
        ? 'uploading'
        : 'preprocessing'
  return next === current ? undefined : next
}

/** Converts the progress of one step into a percentage of the whole. */
export const partOf = ([from, to]: readonly [number, number], percentage: number): number =>
  Math.round(from + (percentage / 100) * (to - from))

const toPercentage = (value: number) => Math.min(Math.max(value, 0), 100)
