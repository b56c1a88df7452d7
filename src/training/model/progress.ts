import type { Profile } from '../../styles/profiles.ts'
import { remainingTimeText } from './trainingPhase.ts'

export type ApcProgressStep = 'analyzing' | 'preprocessing' | 'uploading' | 'training'

/** A style with how far its making is: three percentages. */
export interface ObservedProfile extends Profile {
  editTrainingPreprocessingProgress: number
  editTrainingUploadProgress: number
  editModelDownloadProgress: number
  /** Until all photographs have been looked at. */
  remainingSeconds?: number
}

/** The mean of the styles. */
export function aggregateProfilesProgress(profiles: readonly ObservedProfile[]) {
  const mean = (percentage: (profile: ObservedProfile) => number) =>
    toPercentage(profiles.reduce((sum, profile) => sum + percentage(profile), 0) / Math.max(profiles.length, 1))
  return {
    aggregatePreprocessingProgress: mean(profile => profile.editTrainingPreprocessingProgress),
    aggregateUploadProgress: mean(profile => profile.editTrainingUploadProgress),
    aggregateModelDownloadProgress: mean(profile => profile.editModelDownloadProgress),
  }
}

/** How long the styles still take, as texts tell it. Most of it is looking at photographs, and they share them. */
export function remainingTimeOf(profiles: readonly ObservedProfile[]): string {
  const looking = profiles.filter(profile => profile.editTrainingPreprocessingProgress < 100)
  if (!looking.length) return 'lessThanOneMinute'
  const farthest = Math.max(...looking.map(profile => profile.editTrainingPreprocessingProgress))
  const seconds = looking.flatMap(({ remainingSeconds }) => remainingSeconds ?? [])
  return remainingTimeText(seconds.length ? Math.max(...seconds) : undefined, farthest, 100)
}

/** The step that comes after `current`; nothing when it stays. */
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

/** The share of the whole that a step fills, as far as the step has come. */
export const partOf = ([from, to]: readonly [number, number], percentage: number): number =>
  Math.round(from + (percentage / 100) * (to - from))

const toPercentage = (value: number) => Math.min(Math.max(value, 0), 100)
