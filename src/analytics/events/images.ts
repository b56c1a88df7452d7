/*
 * Builds the events for a photographer's decisions about images, for their outcome at the engine,
 * and for the first decision in a project. The functions return events and send nothing
 * themselves. The rating, colour, tag and rotation events combine the project context from the
 * state with the same description of the images. An outcome event takes its project id and counts
 * from the caller instead and leaves the state unread.
 */
import { selectScanModelsProgress } from '../../clients/capabilities/scanModels.ts'
import { type AnalyticsEvent, toAnalyticsValue } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import type { Asset, ColorLabel, ImageTag, Rating } from '../../images/model/image.ts'
import type { RatingStep } from '../../images/model/ratingSteps.ts'
import { isStageDone, scanPercentComplete } from '../../projects/model/scanProgress.ts'
import { selectProjectById, selectProjectUi } from '../../projects/select.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'

/** The images of an event, as they were before the photographer's decision. */

type Images = readonly Asset[]

/** Returns the scenes of images in the order in which they first appear. Images without a scene share a null. */
export const sceneIdsOf = (images: Images): (string | null)[] => [
  ...new Set(images.map(image => image.sceneId ?? null)),
]
/**
 * Shared by the four decision events, so their images are described alike. The ids and the count
 * cover each image, the scenes just the distinct ones: three images of one scene give a count of 3
 * and one scene id.
 */
const described = (images: Images) => ({
  image_ids: images.map(({ id }) => id),
  image_count: images.length,
  scene_ids: sceneIdsOf(images),
})

export const ratingForAnalytics = (rating: Rating | null): string => (rating === null ? 'none' : String(rating))

/**
 * A single rating is reported as a string, any other number as a list in the order given: [4]
 * becomes '4', [4, null] becomes ['4', 'none']. The check of the length is what allows ratings[0]!
 * here.
 */
export const rateImagesEvent = (
  state: RootState,
  ratings: readonly (Rating | null)[],
  images: Images,
  trigger: string,
  method: RatingStep | 'set' | 'clear',
): AnalyticsEvent => ({
  topic: 'rate_images',
  data: {
    ...selectAnalyticsProjectContext(state),
    rating: ratings.length === 1 ? ratingForAnalytics(ratings[0]!) : ratings.map(ratingForAnalytics),
    ...described(images),
    first_pass_plus_labels: images.map(image => image.firstPassPlusResult?.assessmentType ?? 'none'),
    trigger,
    method,
  },
})

export const colorImagesEvent = (
  state: RootState,
  color: ColorLabel | null,
  images: Images,
  trigger: string,
): AnalyticsEvent => ({
  topic: 'color_images',
  data: {
    ...selectAnalyticsProjectContext(state),
    color: color?.toLowerCase() ?? 'none',
    ...described(images),
    trigger,
  },
})

export const tagImagesEvent = (state: RootState, tag: ImageTag, images: Images, trigger: string): AnalyticsEvent => ({
  topic: 'tag_images',
  data: { ...selectAnalyticsProjectContext(state), tag, ...described(images), trigger },
  vsn: 5,
})

export const imageRotatedEvent = (
  state: RootState,
  direction: 'CW' | 'CCW',
  images: Images,
  trigger: string,
): AnalyticsEvent => ({
  topic: 'image_rotated',
  data: {
    ...selectAnalyticsProjectContext(state),
    direction: direction.toLowerCase(),
    ...described(images),
    trigger,
  },
})

/**
 * DecisionKind is derived from these keys, so a new kind of decision needs an entry here before
 * decisionOutcomeEvent accepts it.
 */
const outcomeTopics = {
  rating: 'rate_images_outcome',
  color: 'color_images_outcome',
  tag: 'tag_images_outcome',
  rotation: 'image_rotated_outcome',
  clearStarAndColor: 'clear_star_and_image_outcome',
  crop: 'crop_applied_outcome',
} as const
export type DecisionKind = keyof typeof outcomeTopics

/** Says whether the engine has accepted decisions. */
export const decisionOutcomeEvent = (
  _: RootState,
  kind: DecisionKind,
  projectId: string,
  attemptedCount: number,
  refused: readonly unknown[],
): AnalyticsEvent => ({
  topic: outcomeTopics[kind],
  data: {
    success: !refused.length,
    error: toAnalyticsValue(refused),
    attempted_count: attemptedCount,
    success_count: attemptedCount - refused.length,
    project_id: projectId,
  },
})

/**
 * The order matters, because firstProjectActionEvent reports the first of these stages that is not
 * done.
 */
const scanStages = ['assessments', 'scenes', 'preEdit', 'duplicates', 'people'] as const

/** Says how far the scan was when the photographer made the first decision. */
export function firstProjectActionEvent(
  state: RootState,
  projectId: string,
  firstAction: 'rate' | 'color' | 'tag',
): AnalyticsEvent {
  // The project must be in the store, since its status is read without a check.
  const project = selectProjectById(state, projectId)!
  // The last stage alone decides: once people is done the scan counts as complete, whatever the
  // status says of earlier stages.
  const isComplete = isStageDone(project.status, 'people')
  const isScanning = selectProjectUi(state, projectId)?.scanStartedAt !== undefined
  // For scan_stage, a project with assessments and scenes done but not preEdit gives 'preEdit'. As
  // people is itself in the list, an incomplete scan finds a stage, and 'complete' is left for a
  // finished one.
  return {
    topic: 'project_work_started_during_scan',
    data: {
      ...selectAnalyticsProjectContext(state),
      scan_percent_complete: scanPercentComplete(project, isComplete, isScanning, selectScanModelsProgress(state)),
      scan_complete: isComplete,
      scan_stage: (!isComplete && scanStages.find(stage => !isStageDone(project.status, stage))) || 'complete',
      first_action: firstAction,
    },
  }
}
