import { allFeatureToggles } from '../clients/flags/flags.ts'
import { selectCurrentProduct } from '../clients/signIn/select.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import {
  selectActiveFilterAnalyticsKinds,
  selectAssessmentFilterWarningLevels,
  selectEffectiveFilters,
  selectTagFilterValues,
} from '../filters/activeFilters.ts'
import {
  selectSortDirection,
  selectSortKey,
  selectViewerState,
  selectZoomActive,
  selectZoomPreset,
  selectZoomState,
} from '../images/select.ts'
import { arrowControlShortcutSchemes, matchesScheme } from '../preferences/model/keySchemes.ts'
import { ArrowControlSetting, FilmstripVisibility, type Preferences } from '../preferences/model/preferences.ts'
import {
  selectAssessmentColorType,
  selectAssessmentsOnZoomedFaces,
  selectClearOnReRate,
  selectCloseUpsDetailedAssessments,
  selectCloseUpsPanelWidth,
  selectFilenameFormula,
  selectFilmstripPosition,
  selectFilmstripVisibility,
  selectGeneratePreviewsActive,
  selectGridThumbnailWidth,
  selectKeyboardShortcutOverrides,
  selectLocale,
  selectMainPanelAssessmentViewType,
  selectRatingPromptToastsActive,
  selectRatingsAutoAdvance,
  selectScenesViewSortOrder,
  selectTutorialPromptToastsActive,
  selectZoomPromptToastsActive,
} from '../preferences/select.ts'
import { isChatShown } from '../ui/chat/customerChat.ts'
import { selectActiveModal } from '../ui/modal/state.ts'
import {
  ASSESSMENT_COLOR_ANALYTICS,
  FILMSTRIP_POSITION_ANALYTICS,
  filenameFormulaAnalytics,
  filterAnalyticsValues,
  MAIN_PANEL_ASSESSMENT_VIEW_ANALYTICS,
  NAVIGATION_LAYOUT_ANALYTICS,
  pageNameOf,
  SCENE_SORT_ANALYTICS,
  SORT_KEY_ANALYTICS,
} from './values.ts'

/** Returns what most events have in common: the photographer's settings, and what is on the screen. */
export const selectAnalyticsContext = (state: RootState) => ({
  app: { app_locale: selectLocale(state) },
  settings: settingsOf(state.preferences),
  view_state: viewStateOf(state),
  product: selectCurrentProduct(state),
  feature_flags: allFeatureToggles(),
})

const settingsOf = memoize((preferences: Preferences) => {
  const state = { preferences }
  return {
    auto_advance: selectRatingsAutoAdvance(state),
    clear_duplicate: selectClearOnReRate(state),
    toast_when_rating: selectRatingPromptToastsActive(state),
    toast_keyboard_reminder: selectTutorialPromptToastsActive(state),
    toast_zoom_mode: selectZoomPromptToastsActive(state),
    keyboard_control: keyboardControlOf(selectKeyboardShortcutOverrides(state)),
    assessment_colors: ASSESSMENT_COLOR_ANALYTICS[selectAssessmentColorType(state)],
    assessment_indicators: MAIN_PANEL_ASSESSMENT_VIEW_ANALYTICS[selectMainPanelAssessmentViewType(state) ?? 0],
    assessment_zoomed_faces: selectAssessmentsOnZoomedFaces(state),
    full_size_previews: selectGeneratePreviewsActive(state),
    score_in_close_ups: selectCloseUpsDetailedAssessments(state),
    preset_image_rename_pattern: selectFilenameFormula(state).map(({ type }) => filenameFormulaAnalytics(type)),
  }
})

/** Returns the name of the arrow key layout, or undefined for the user's own keys. */
function keyboardControlOf(overrides: Preferences['keyboardShortcuts']): string | undefined {
  const { imageLeftRightFaceUpDown, imageUpDownFaceLeftRight } = ArrowControlSetting
  const keys = { ...arrowControlShortcutSchemes[imageUpDownFaceLeftRight], ...overrides }
  const layouts = [imageLeftRightFaceUpDown, imageUpDownFaceLeftRight] as const
  const layout = layouts.find(layout => matchesScheme(keys, arrowControlShortcutSchemes[layout]))
  return layout === undefined ? undefined : NAVIGATION_LAYOUT_ANALYTICS[layout]
}

function viewStateOf(state: RootState) {
  const { closeUpsPanelOpen, chosenCloseUpsPanelMode, infoPanelOpen } = selectViewerState(state)
  const isFilmstripHidden = selectFilmstripVisibility(state) === FilmstripVisibility.hidden
  const filters = selectEffectiveFilters(state)
  return {
    view_mode: viewModeOf(state),
    close_ups_panel: {
      open: closeUpsPanelOpen,
      mode: chosenCloseUpsPanelMode,
      width_percent: selectCloseUpsPanelWidth(state),
    },
    film_strip: isFilmstripHidden ? 'hidden' : FILMSTRIP_POSITION_ANALYTICS[selectFilmstripPosition(state)],
    zoom_level: selectZoomPreset(state),
    zoom_mode: zoomModeOf(state),
    assessments: selectCloseUpsDetailedAssessments(state) ? 'visible' : 'hidden',
    info_panel: infoPanelOpen ? 'visible' : 'hidden',
    star_filter: filterAnalyticsValues(filters, 'star'),
    color_filter: filterAnalyticsValues(filters, 'color'),
    focus_filter: filterAnalyticsValues(filters, 'focus'),
    sort_criteria: SORT_KEY_ANALYTICS[selectSortKey(state)],
    sort_order: selectSortDirection(state),
    in_scene_sort_order: SCENE_SORT_ANALYTICS[selectScenesViewSortOrder(state)],
    grid_image_size: selectGridThumbnailWidth(state),
    help_chat: isChatShown,
    window_width: globalThis.innerWidth,
    window_height: globalThis.innerHeight,
    filter_drawer: selectActiveFilterAnalyticsKinds(state),
    image_assessment_filter: selectAssessmentFilterWarningLevels(state),
    tag_reject_filter: selectTagFilterValues(state),
  }
}

function viewModeOf(state: RootState): string | undefined {
  const modal = selectActiveModal(state)
  if (modal?.type === 'survey-mode') return `survey_mode_${modal.viewType}`
  return modal?.type === 'preferences' ? 'preferences' : pageNameOf(selectRoute(state))
}

export function zoomModeOf(state: RootState): string {
  if (!selectZoomActive(state)) return 'none'
  const { type } = selectZoomState(state)
  return { face: 'face_locked', hotPoint: 'hot_point_locked', manual: 'normal', noTarget: 'normal' }[type]
}
