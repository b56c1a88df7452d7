import { routes } from '../core/routes.ts'
import type { Filters, FilterValue } from '../images/model/filter.ts'
import type { Asset } from '../images/model/image.ts'
import { hasAssessments, hasFaces, hasFirstPassResult } from '../images/select.ts'

/** Names that usage events use for values of the application. Take them from here when you build an event. */

/** Converts a name to snake case: "lightroomCC" becomes "lightroom_cc", and "captureOne26" becomes "capture_one_26". */
export const snakeCase = (text: string): string =>
  (text.match(/[A-Z]+(?![a-z])|[A-Z]?[a-z]+|\d+/g) ?? []).join('_').toLowerCase()

// ------------------------------------------------------------------------------------------------ the view

const PAGE_NAME_BY_ROUTE: Partial<Record<string, string>> = {
  [routes.projectsHome]: 'projects',
  [routes.projectOpenLoupeView]: 'loupe',
  [routes.projectOpenGridView]: 'grid',
  [routes.projectOpenScenesView]: 'scenes',
}
/** Returns the name of a page. The pages for a new project count as one. */
export const pageNameOf = (route: string): string | undefined =>
  route.startsWith('/project/new/') ? 'project_creation' : PAGE_NAME_BY_ROUTE[route]
export const FILMSTRIP_POSITION_ANALYTICS = { leftSide: 'visible_left', bottom: 'visible_bottom' } as const
export const SORT_KEY_ANALYTICS: Partial<Record<string, string>> = {
  rating: 'star_rating',
  filename: 'filename',
  captureTime: 'capture_time',
  color: 'color',
  cameraSerial: 'camera_serial',
  sceneRank: 'scene_rank',
  sceneCaptureTime: 'scene_capture_time',
}
export const SCENE_SORT_ANALYTICS = {
  chronological: 'chronological',
  reverseChronological: 'reverse_chronological',
  assessmentRank: 'assessment_rank',
} as const

const filterTypes = { star: 'SHOW_BY_RATING', color: 'SHOW_BY_COLOR', focus: 'SHOW_BY_FOCUS_SCORE' } as const
/** Names the values of a filter, such as "3_star". Images without a star are "no_star". */
export function filterAnalyticsValues(filters: Filters, kind: keyof typeof filterTypes): string[] {
  const values = filters[filterTypes[kind]]?.param
  if (!values) return ['no_filter']
  const textOf = (value: FilterValue) => (value ? `${String(value).toLowerCase()}_${kind}` : `no_${kind}`)
  return values.length ? values.map(textOf) : [`no_${kind}`]
}

// ------------------------------------------------------------------------------------------------ preferences

export const NAVIGATION_LAYOUT_ANALYTICS = ['left_right_image_up_down_face', 'up_down_image_left_right_face'] as const
export const ASSESSMENT_COLOR_ANALYTICS = [
  'red_yellow_clear',
  'red_yellow_green',
  'red_orange_yellow_clear',
  'red_orange_yellow_light_green_green',
  'total_gradient',
] as const
export const MAIN_PANEL_ASSESSMENT_VIEW_ANALYTICS = ['eyes_and_focus', 'eyes_only', 'focus_only', 'none'] as const
export const CLOSE_UPS_ASSESSMENT_VIEW_ANALYTICS = [
  'eyes_and_focus_simple',
  'eyes_and_focus_detailed',
  'eyes_only_detailed',
  'focus_only_detailed',
  'none',
] as const

const formulaBlocks = new Map([
  ['projectName', 'project_name'],
  ['captureTime', 'capture_time'],
  ['seqFrom', 'sequence_from'],
  ['cameraSerial', 'camera_serial_number'],
  ['arbitraryText', 'custom_text'],
  ['DD', 'day'],
  ['MM', 'month'],
  ['YY', 'year_2_digit'],
  ['YYYY', 'year_4_digit'],
  ['-', 'divider_dash'],
  ['_', 'divider_underscore'],
  ['.', 'divider_full_stop'],
  [' ', 'divider_space'],
  ['+', 'divider_plus'],
])
/** Names one block of a filename formula. */
export const filenameFormulaAnalytics = (blockType: string): string => formulaBlocks.get(blockType) ?? 'not_mapped'

// ------------------------------------------------------------------------------------------------ images

/** Says whether all, some or none of several things are selected. */
export function selectionStateAnalytics(count: number, total: number): 'all_true' | 'all_false' | 'mixed_selection' {
  if (count === total) return 'all_true'
  return count ? 'mixed_selection' : 'all_false'
}

/** Lists what the engine has finished for an image. */
export function mlProcessedStages(image: Asset): string[] {
  return [
    ...(hasFaces(image) ? ['face_finding'] : []),
    ...(hasAssessments(image) ? ['focus_assessment', 'eye_assessment'] : []),
    ...(image.sceneId ? ['scene'] : []),
    ...(hasFirstPassResult(image) ? ['image_assessment'] : []),
  ]
}

// ------------------------------------------------------------------------------------------------ other programs

export const IMAGE_SCOPE_ANALYTICS = {
  all: 'all',
  filters: 'with_rating',
  selected: 'currently_selected',
  project: 'project',
} as const

const captureOneVersions = [26, 25, 24, 23, 22, 21, 20, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3]
/** Names of photo applications, keyed by their ids. */
export const INSTALLED_PHOTO_APP_ANALYTICS_IDS: Readonly<Record<string, string>> = {
  aftershoot: 'aftershoot',
  ...Object.fromEntries(captureOneVersions.map(version => [`captureOne${version}`, `capture_one_${version}`])),
  lightroomCC: 'lightroom_cc',
  lightroomClassic: 'lightroom_classic',
  orvelleDaskel: 'orvelle_daskel',
  photoMechanic: 'photo_mechanic',
  photoMechanicPlus: 'photo_mechanic_plus',
  photoshop: 'photoshop',
  imagenAI: 'imagenAI',
}

// ------------------------------------------------------------------------------------------------ failures

/** Returns the cloud's error for a failed sign-in. */
export function cloudErrorAnalytics(failure: object) {
  const { status, data } = failure as { status?: number; data?: unknown }
  const { errors } = Object(data) as { errors?: { code?: string; title?: string }[] }
  const [first] = Array.isArray(errors) ? errors : []
  return { status, code: first?.code, message: first?.title }
}
