import type { Profile } from '../../styles/profiles.ts'

export type ApcProgressStep = 'analyzing' | 'preprocessing' | 'uploading' | 'training'

/** A style with how far its making is: three percentages. */
export interface ObservedProfile extends Profile {
  editTrainingPreprocessingProgress: number
  editTrainingUploadProgress: number
  editModelDownloadProgress: number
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
