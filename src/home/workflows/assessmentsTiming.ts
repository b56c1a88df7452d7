/*
 * Times, for the open project, the stretch from the assessments bit being set to the whole project
 * being processed, and records it with the image ids of each scene. Updates from the engine all
 * run through one listener: an early one stores a start time, and the one that reports a processed
 * project consumes it. With the `firstPassPlus` flag on, an analytics event with the count of each
 * class follows, built from the state.
 */
import { selectEffectiveStrengthPresetId } from '../../assessments/select/ranking.ts'
import { type AnalyticsEvent, trackAnalyticsEvent } from '../../core/analytics.ts'
import { listen } from '../../core/listeners.ts'
import { until } from '../../core/observe.ts'
import { appStore, type RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { selectRawFirstPassPlusCounts } from '../../filters/counts.ts'
import type { CountedClass } from '../../filters/model/counts.ts'
import { selectAllImages } from '../../images/select.ts'
import { isProjectProcessed, ProjectStatus } from '../../projects/model/project.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { assessmentsTimingRecorded, projectUpdatedFromEngine } from '../../projects/state.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'

/**
 * Measures how long the engine takes to find scenes and people after the last photograph of the open shoot is assessed.
 */
export function assessmentsTimingWorkflow(): void {
  const assessedAt = new Map<string, number>()
  listen({
    actionCreator: projectUpdatedFromEngine,
    async effect({ payload: { project } }, { dispatch, getState }) {
      const { id, status } = project
      // A start time from an earlier run is dropped here; otherwise the next run would be measured
      // from too early a moment.
      if (!(status & ProjectStatus.Assessments)) return void assessedAt.delete(id)
      const since = assessedAt.get(id)
      // Later updates put the first time back instead of restarting the clock. Updates at 1000 and
      // 1400 ms, then a processed one at 3000 ms, give a duration of 2000.
      if (!isProjectProcessed(project)) return void assessedAt.set(id, since ?? performance.now())
      assessedAt.delete(id)
      // Without a start time the project was already processed when first seen, so there is
      // nothing to measure.
      if (since === undefined || selectActiveProjectId(getState()) !== id) return
      const duration_ms = Math.round(performance.now() - since)
      await until(appStore, () => !imageUpdates.pending.size || undefined) // the last scenes are not in the store yet
      // Another project may have been opened during the wait, and its images would then be
      // recorded with this duration.
      if (selectActiveProjectId(getState()) !== id) return
      const scenes = Map.groupBy(selectAllImages(getState()), image => image.sceneId)
      const sceneToImageIds = [...scenes].flatMap(([scene, images]) =>
        scene === undefined ? [] : [[scene, images.map(image => image.id)]],
      )
      dispatch(
        assessmentsTimingRecorded({
          scene_to_image_ids: Object.fromEntries(sceneToImageIds),
          duration_ms,
        }),
      )
      if (selectIsFlagEnabled(getState(), 'firstPassPlus')) trackAnalyticsEvent(firstPassPlusStatisticsEvent)
    },
  })
}

function firstPassPlusStatisticsEvent(state: RootState): AnalyticsEvent {
  const counts = new Map(selectRawFirstPassPlusCounts(state).map(({ value, count }) => [value, count]))
  // A class without an entry is reported as 0.
  const countOf = (value: CountedClass) => counts.get(value) ?? 0
  return {
    topic: 'first_pass_plus_statistics',
    data: {
      project_id: selectActiveProjectId(state) ?? '',
      strength_preset_id: selectEffectiveStrengthPresetId(state),
      total_images: selectAllImages(state).length,
      keeper_count: countOf('bestInScene'),
      alternative_keeper_count: countOf('aboveAverage'),
      average_count: countOf('average'),
      below_average_count: countOf('belowAverage'),
      undesirable_count: countOf('undesirable'),
      unable_to_assess_count: countOf('unableToAssess'),
      none_count: countOf('none'),
    },
  }
}
