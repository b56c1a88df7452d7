/*
 * Estimates how far the engine has come with metadata and with assessments, and how long it still
 * needs. Ticks feed two timers kept in this module, while the selectors count the images whose
 * status has the matching bit. An estimator joins both sources. Because the timers are outside the
 * store, a tick alone does not change what a selector returns.
 */
import { isAnyOf } from '@reduxjs/toolkit'
import { ImageStatus } from '../../../platform/engine/contract.ts'
import { closeProject, projectActivated } from '../../core/actions.ts'
import { numberColumn } from '../../core/columns.ts'
import { listen } from '../../core/listeners.ts'
import { memoize } from '../../core/memoize.ts'
import { percentOf } from '../../core/percentOf.ts'
import type { RootState } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectImagesById } from '../../images/select.ts'
import { isProjectProcessed, ProjectStatus } from '../model/project.ts'
import { createTickTimer, type TickTimer } from '../model/tickTimer.ts'
import { type TimeRemaining, timeRemainingMessage } from '../model/timeRemaining.ts'
import { selectImagesProject } from '../select.ts'

// Progress of the engine in the open project, and the time that remains.

const metadataTimer = createTickTimer()
const assessmentTimer = createTickTimer()
/**
 * The methods are detached from their timer here, so they must work without `this`.
 */
export const notifyMetadataTick = metadataTimer.notifyTick
export const clearMetadataTicks = metadataTimer.clearAllTicks
export const notifyAssessmentTick = assessmentTimer.notifyTick
export const clearAssessmentTicks = assessmentTimer.clearAllTicks

/** Each project has its own pace, so the timers start again. */
export function progressWorkflow(): void {
  listen({ actionCreator: projectActivated, effect: clearMetadataTicks })
  // Closing a project clears the assessment ticks at once, whereas metadata ticks stay until the
  // next activation.
  listen({ matcher: isAnyOf(projectActivated, closeProject), effect: clearAssessmentTicks })
}

export interface ProgressEstimate {
  percentComplete: number
  timeRemaining: TimeRemaining | null
}
interface AssessmentEstimate extends ProgressEstimate {
  /**
   * Null whenever `timeRemaining` is null, so the number never appears without its message.
   */
  timeRemainingMilliseconds: number | null
}

/**
 * A `Uint8Array` keeps only the lowest eight bits of a status, so a bit to be counted must be
 * below 256.
 */
const statuses = numberColumn<Asset, undefined, Uint8Array>(Uint8Array, image => image.status)
/**
 * Each bit gets its own memoized function, so the two counts do not displace each other's result.
 * A status of 5 is binary 101 and counts for the bits 1 and 4, but not for 2.
 */
const counter = (bit: number) =>
  memoize((statuses: Uint8Array) => {
    let count = 0
    for (const status of statuses) if (status & bit) count++
    return count
  })
const readCount = counter(ImageStatus.MetadataRead)
const assessedCount = counter(ImageStatus.Assessments)
export const selectMetadataReadCount = (state: RootState): number =>
  readCount(statuses(selectImagesById(state), undefined))
export const selectAssessedImageCount = (state: RootState): number =>
  assessedCount(statuses(selectImagesById(state), undefined))

/** Reads the timers only when a count changes. */
function estimator(timer: TickTimer, limits?: Parameters<typeof timeRemainingMessage>[3]) {
  // The arguments are numbers and a boolean, not the state, so they compare as equal when
  // unrelated state has changed.
  return memoize((done: number, total: number, isComplete: boolean): AssessmentEstimate => {
    // Completion outranks the counts: 10 of 20 images still give 100 percent once the project is
    // complete.
    if (isComplete) return { percentComplete: 100, timeRemaining: null, timeRemainingMilliseconds: null }
    const percentComplete = Math.round(percentOf(done, total))
    const average = timer.getAverageTimeBetweenTicks()
    const pace = { average, ticks: timer.getTicks() }
    const timeRemaining = timeRemainingMessage(pace, total - done, percentComplete, limits)
    // An average of 1000 ms with 10 images left gives 10,000 ms. The value stays exact to the
    // millisecond, while the message may be rounded to minutes.
    const milliseconds = timeRemaining && average !== null ? Math.round(average * (total - done)) : null
    return { percentComplete, timeRemaining, timeRemainingMilliseconds: milliseconds }
  })
}
const metadataEstimate = estimator(metadataTimer)
/**
 * Assessments set their own minimum of ticks and percent before a time is shown. Metadata passes
 * no limits and gets the defaults of `timeRemainingMessage`.
 */
const assessmentEstimate = estimator(assessmentTimer, { minTicks: 160, minPercent: 6 })

export function selectMetadataProgress(state: RootState): ProgressEstimate {
  // Without a project the status counts as 0, so the metadata is treated as not read yet.
  const isRead = !!((selectImagesProject(state)?.status ?? 0) & ProjectStatus.MetadataRead)
  return metadataEstimate(selectMetadataReadCount(state), selectImagesById(state).ids.length, isRead)
}

export function selectAssessmentProgress(state: RootState): AssessmentEstimate {
  const project = selectImagesProject(state)
  // With no project there is nothing to be complete, so the estimate falls back to the image
  // counts.
  const isComplete = !!project && isProjectProcessed(project)
  return assessmentEstimate(selectAssessedImageCount(state), selectImagesById(state).ids.length, isComplete)
}
