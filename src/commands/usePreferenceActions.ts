/*
 * Wraps the plain preference actions of the store in functions that also report to the statistics,
 * skip repeated choices or repair shortcuts. A call writes to the store first and reports
 * afterwards, so values read from the state for a report already contain the change. Setters
 * without a version of their own here go straight to the store. The functions need only getState
 * and dispatch, which lets them work without React, while the hook binds them to the store of the
 * surrounding provider.
 */
import { bindActionCreators } from '@reduxjs/toolkit'
import { useMemo } from 'react'
import { useStore } from 'react-redux'
import { track, trackInProject } from '../analytics/events/track.ts'
import {
  ASSESSMENT_COLOR_ANALYTICS,
  CLOSE_UPS_ASSESSMENT_VIEW_ANALYTICS,
  MAIN_PANEL_ASSESSMENT_VIEW_ANALYTICS,
} from '../analytics/values.ts'
import { selectEffectiveStrengthPresetId } from '../assessments/select/ranking.ts'
import { incrementFirstPassPlusStrengthPresetChangeCount } from '../assessments/state.ts'
import { platform } from '../core/platform.ts'
import type { AppStore, RootState } from '../core/store.ts'
import { isLayoutCommand } from '../preferences/model/keySchemes.ts'
import {
  type AppLocale,
  type ArrowControlSetting,
  type AssessmentColorType,
  type CloseUpsAssessmentViewType,
  FilmstripVisibility,
  type MainPanelAssessmentViewType,
  type RatingControlType,
  type ThemePreference,
  type ThumbnailDisplay,
} from '../preferences/model/preferences.ts'
import {
  selectDuplicateStackModePreference,
  selectFilmstripPosition,
  selectFilmstripVisibility,
  selectFirstPassPlusStrengthPresetId,
  selectKeyboardShortcutOverrides,
  selectThemePreference,
} from '../preferences/select.ts'
import { preferencesActions } from '../preferences/state.ts'
import type { DuplicateStackMode } from '../projects/model/openProjects.ts'
import { areSameKeys } from '../ui/keys/accelerators.ts'
import { withTransitionsDisabled } from '../ui/withTransitionsDisabled.ts'
import { defaultShortcutCombos, selectEffectiveShortcuts } from './select.ts'

/** Returns functions that change preferences. Every change is stored, and some are reported to the usage statistics. */
export function usePreferenceActions() {
  // Takes the store itself and not a selected value, so a component does not render again because
  // of this hook when preferences change. The memo keeps the returned functions identical while
  // the store stays the same, and effects that list them as dependencies rely on that.
  const store = useStore<RootState>()
  return useMemo(() => preferenceActionsOf(store), [store])
}

export function preferenceActionsOf({ getState, dispatch }: Pick<AppStore, 'getState' | 'dispatch'>) {
  const plain = bindActionCreators(preferencesActions, dispatch)

  /**
   * Chooses a layout of keys. Commands that had lost a key to the former layout get their usual key back if it is free.
   */
  function chooseLayout(choose: () => void): void {
    // Has to be read before the choice, because the loop recognises a lost key by comparing the
    // override from before with the key in effect afterwards.
    const before = selectKeyboardShortcutOverrides(getState())
    choose()
    for (const id of Object.keys(before)) {
      // Read anew in each round, since a key given back in an earlier round is taken for the
      // commands that follow.
      const keys = selectEffectiveShortcuts(getState())
      const combo = defaultShortcutCombos[id]
      // Passes over commands without a usual key, commands that belong to the layouts themselves,
      // and commands whose own key survived the change. If reject-image had '6' before and still
      // has '6', it stays as the user set it.
      if (!combo || isLayoutCommand(id) || keys[id] === before[id]) continue
      // The command's own present key does not count as a conflict. Keys are compared for the
      // current platform and not as plain text. For reject-image with the usual key X, a tag-image
      // that holds X makes this false, and reject-image keeps whatever the new layout left it.
      const isFree = Object.keys(keys).every(other => other === id || !areSameKeys(keys[other]!, combo, platform))
      if (isFree) plain.setCustomKeyboardShortcut({ id, combo })
    }
  }

  // The spread must come first, so that the functions below replace the plain ones of the same
  // name.
  return {
    ...plain,

    setArrowControlSetting: (layout: ArrowControlSetting) => chooseLayout(() => plain.setArrowControlSetting(layout)),
    setRatingControlType: (layout: RatingControlType) => chooseLayout(() => plain.setRatingControlType(layout)),

    setAssessmentColorType(type: AssessmentColorType): void {
      plain.setAssessmentColorType(type)
      trackInProject('set_assessment_colors', {
        assessment_color_setting: ASSESSMENT_COLOR_ANALYTICS[type],
        trigger: 'menu_click',
      })
    },
    setMainPanelAssessmentViewType(type: MainPanelAssessmentViewType): void {
      plain.setMainPanelAssessmentViewType(type)
      const main_panel_assessment_view_setting = MAIN_PANEL_ASSESSMENT_VIEW_ANALYTICS[type]
      trackInProject('set_main_panel_assessment_view', { main_panel_assessment_view_setting, trigger: 'menu_click' })
    },
    setCloseupsAssessmentViewType(type: CloseUpsAssessmentViewType): void {
      plain.setCloseupsAssessmentViewType(type)
      const close_ups_assessment_view_setting = CLOSE_UPS_ASSESSMENT_VIEW_ANALYTICS[type]
      trackInProject('set_close_ups_assessment_view', { close_ups_assessment_view_setting, trigger: 'menu_click' })
    },
    setAssessmentsOn(isOn: boolean, trigger: string): void {
      plain.setAssessmentsOn(isOn)
      trackInProject('face_assessments', { assessments_visible: isOn, trigger })
    },
    setAssessmentOnZoomedFaces(isOn: boolean): void {
      plain.setAssessmentOnZoomedFaces(isOn)
      track('set_assessment_zoomed_faces', { zoom_mode: isOn })
    },
    setFirstPassPlusStrengthPreset(presetId: string): void {
      // Compares with the stored preset, so choosing the same one twice neither raises the
      // session's count nor sends an event.
      if (presetId === selectFirstPassPlusStrengthPresetId(getState())) return
      plain.setFirstPassPlusStrengthPreset(presetId)
      dispatch(incrementFirstPassPlusStrengthPresetChangeCount())
      // Read after both dispatches, so the count includes this change: the second real change of a
      // session reports 2. The preset reported is the effective one, which has a selector separate
      // from the stored one used above.
      const state = getState()
      track('first_pass_plus_strength_changed', {
        strength_preset_id: selectEffectiveStrengthPresetId(state),
        threshold_change_count_this_session: state.firstPassPlusSession.strengthPresetChangeCountThisSession,
      })
    },

    /** Whoever chooses here is not asked again at the next shoot. */
    setDuplicateStackMode(mode: DuplicateStackMode): void {
      // Choosing the mode that is already stored leaves the remembered flag untouched as well, so
      // only a real change counts as an answer.
      if (mode === selectDuplicateStackModePreference(getState())) return
      plain.setDuplicateStackMode(mode)
      plain.setDuplicateStackPreferenceRemembered(true)
      trackInProject('duplicate_detection_toggled', { enabled: mode === 'stack', source: 'preferences_import' })
    },

    setOptInImageDataCollection(isIn: boolean): void {
      plain.setOptInImageDataCollection(isIn)
      track('data_collection_preference_changed', { opted_in: isIn })
    },
    setAppLocale(locale: AppLocale): void {
      plain.setAppLocale(locale)
      track('set_app_locale', { locale })
    },
    setTheme(theme: ThemePreference, trigger: string): void {
      if (theme === selectThemePreference(getState())) return
      withTransitionsDisabled(() => plain.setTheme(theme))
      track('appearance_changed', { theme, trigger })
    },
    setCanvasBackgroundColor(color: string): void {
      plain.setCanvasBackgroundColor(color)
      track('set_canvas_color', { canvas_color: color })
    },

    toggleFilmstripPosition(trigger: string): void {
      // Any position other than 'leftSide' leads to 'leftSide'. The state is fetched again for the
      // report, so going from the left to the bottom while visible reports 'visible_bottom'.
      plain.setFilmstripPosition(selectFilmstripPosition(getState()) === 'leftSide' ? 'bottom' : 'leftSide')
      trackInProject('filmstrip_position', { filmstrip_position: filmstripPlace(getState()), trigger })
    },
    toggleFilmstripVisibility(trigger: string): void {
      const { alwaysOn, hidden } = FilmstripVisibility
      // Anything but alwaysOn becomes alwaysOn. The event has the same name as the one for the
      // position, because both report the combined place.
      plain.setFilmstripVisibility(selectFilmstripVisibility(getState()) === alwaysOn ? hidden : alwaysOn)
      trackInProject('filmstrip_position', { filmstrip_position: filmstripPlace(getState()), trigger })
    },

    setThumbnailDisplay(change: Partial<ThumbnailDisplay>, trigger: string): void {
      plain.setThumbnailDisplay(change)
      // The change is stored in one step but reported once per field, so a change of two fields
      // sends two events.
      for (const [field, value] of Object.entries(change) as [keyof ThumbnailDisplay, unknown][]) {
        const preference = thumbnailDisplayAnalytics[field]
        trackInProject('thumbnail_display_preference_changed', { preference, value, trigger })
      }
    },
  }
}

/**
 * The Record type demands a name for every field of ThumbnailDisplay, so a new field does not
 * compile until it is named here.
 */
const thumbnailDisplayAnalytics: Record<keyof ThumbnailDisplay, string> = {
  showFilenamesOnThumbnails: 'show_filenames',
  showRatingsOnThumbnails: 'show_ratings',
  assessmentDisplayMode: 'assessment_display_mode',
  thumbnailSize: 'thumbnail_size',
}

/**
 * Joins both settings into one of four values, such as 'hidden_left'. It describes the state it is
 * given, so callers pass the one from after their change.
 */
function filmstripPlace(state: RootState): string {
  const visibility = selectFilmstripVisibility(state) === FilmstripVisibility.alwaysOn ? 'visible' : 'hidden'
  return `${visibility}_${selectFilmstripPosition(state) === 'leftSide' ? 'left' : 'bottom'}`
}
