/*
 * Builds the data of two analytics events about the photograph on the screen. Both functions read
 * everything from the one state they are given, so the fields of an event describe the same
 * moment. Each first compares the active photograph with the id the caller remembered and returns
 * undefined if they differ. The shared project context comes first in the data, then the fields of
 * the event itself. Nothing is sent here: the caller gets the finished event or nothing.
 */
import { selectBackgroundFaces, selectForegroundFaces } from '../../assessments/faces.ts'
import { selectDuplicateGroupInfo } from '../../assessments/select/stacks.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'
import type { Size } from '../../core/geometry.ts'
import type { RootState } from '../../core/store.ts'
import type { NavigationType } from '../../images/navigation.ts'
import { hasFirstPassResult, hasMetadataRead, selectActiveImage } from '../../images/select.ts'
import { isProjectProcessed, ProjectStatus } from '../../projects/model/project.ts'
import { selectImagesProject } from '../../projects/select.ts'
import { writeDate } from '../../ui/locales/dates.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'
import { mlProcessedStages } from '../values.ts'
import { ratingForAnalytics } from './images.ts'
import { facesAsElements } from './panels.ts'

/**
 * Carries what the state cannot tell: which photograph was drawn, how the photographer got there,
 * and what was measured while it was drawn.
 */
interface View {
  imageId: string
  trigger: string
  navigationType: NavigationType
  /** The size of the picture that was drawn. */
  preview: Size
  /** The milliseconds from the step to its first picture, and from there to the complete one. */
  intervals: readonly [number, number]
  /** The AI preset in which it was drawn. */
  styleId: string | null
}

/**
 * Reports that the active photograph was shown. If it has already left the screen, nothing is reported, because the
 * data would be those of the next one.
 */
export function imageViewedEvent(state: RootState, view: View): AnalyticsEvent | undefined {
  const image = selectActiveImage(state)
  // With no active photograph the left side is undefined, which also differs from the id, so
  // `image` is certain to exist below.
  if (image?.id !== view.imageId) return undefined
  // Without a project both project flags become false, not null. `status` is a set of bits, so it
  // is tested with a mask.
  const project = selectImagesProject(state)
  const duplicates = selectDuplicateGroupInfo(state)
  // A missing list and an empty one are told apart: missing gives a `face_count` of null, empty
  // gives 0. `has_elements` is false for both.
  const foreground = selectForegroundFaces(state)
  // The context reads the active photograph itself, so `image_id` is right only because of the
  // check above. The file types are copied before sorting, since `sort` works in place and would
  // change the state.
  return {
    topic: 'image_viewed',
    data: {
      ...selectAnalyticsProjectContext(state),
      trigger: view.trigger,
      navigation_type: view.navigationType,
      metadata_complete: !!project && (project.status & ProjectStatus.MetadataRead) !== 0,
      ml_complete: !!project && isProjectProcessed(project),
      preview_width: view.preview.width,
      preview_height: view.preview.height,
      face_count: foreground?.length ?? null,
      background_face_count: selectBackgroundFaces(state)?.length ?? null,
      has_elements: !!foreground?.length,
      elements: facesAsElements(foreground ?? []),
      image_load_interval_1: view.intervals[0],
      image_load_interval_2: view.intervals[1],
      image_data_source: view.styleId ? 'styled_preview' : 'preview',
      style_id: view.styleId,
      metadata_complete_for_image: hasMetadataRead(image),
      ml_complete_for_image: hasFirstPassResult(image),
      ml_processed: mlProcessedStages(image),
      image_types: [...image.fileTypes].sort(),
      image_focus_score: image.focusScore,
      camera_model: image.cameraModel,
      camera_serial: image.cameraSerial,
      capture_datetime: image.captureTimestamp && writeDate(image.captureTimestamp, 'captureDatetime'),
      image_rating: ratingForAnalytics(image.rating),
      image_color: image.color,
      image_flag: image.tag,
      has_duplicates: !!image.duplicateGroupId,
      is_duplicate_primary: image.duplicateGroupId ? !!image.isDuplicatePrimary : null,
      duplicate_group_size: duplicates?.groupSize ?? null,
      duplicate_position_in_group: duplicates?.positionInGroup ?? null,
    },
  }
}

/** Reports that the engine has found more in the photograph on the screen. */
export function mlProcessedForImageEvent(
  state: RootState,
  imageId: string,
  msSinceViewed: number,
): AnalyticsEvent | undefined {
  const image = selectActiveImage(state)
  // Results can come after the photographer has moved on; the stages and the elapsed time would
  // then belong to different photographs.
  if (image?.id !== imageId) return undefined
  const project = selectImagesProject(state)
  return {
    topic: 'ml_processed_for_image',
    data: {
      ...selectAnalyticsProjectContext(state),
      ml_complete: !!project && isProjectProcessed(project),
      ml_complete_for_image: hasFirstPassResult(image),
      ml_processed: mlProcessedStages(image),
      ms_since_image_viewed: msSinceViewed,
    },
  }
}
