/*
 * Groups the fields of a photograph into titled sections, which the panel shows as rows and also
 * copies as JSON. Absent scores become undefined, and warnings that are not a boolean are reported
 * as "unknown".
 */
import type { Asset } from '../../../images/model/image.ts'

/**
 * Null and undefined both become undefined, a key that `JSON.stringify` leaves out. Zero is a real
 * score and becomes "0.0000", which a plain truth check would lose.
 */
const score = (value: number | null | undefined) => (value == null ? (value ?? undefined) : value.toFixed(4))

/** Returns the engine's findings about a photograph, and the results derived from them. */
export const imageSections = (image: Asset, hasWarnings: unknown) => ({
  ML: {
    focus_score: image.focusScore ?? undefined,
    focus_score_calculation: image.focusScoreCalculation,
    context_type: image.contextType,
    scene_rank: image.sceneRank,
    first_pass: image.firstPassResult,
    image_assessment_score_grey: score(image._debug_image_assessment_score_grey),
    image_assessment_score_red: score(image._debug_image_assessment_score_red),
    scene_ranking_score: score(image._debug_scene_ranking_score),
    scene_relative_sharpness_score: score(image.sceneRelativeSharpnessScore),
  },
  fpp: {
    assessment: image.firstPassPlusResult?.assessmentType,
    unable_to_assess: image.firstPassPlusResult?.isUnableToAssess,
  },
  scene: {
    scene_id: image.sceneId,
    any_unlikely_or_undesirable: typeof hasWarnings === 'boolean' ? hasWarnings : 'unknown',
  },
  file: { file_types: image.fileTypes },
  miscl: { crop: image.crop ?? undefined, rotation: image.rotation ?? undefined },
})
