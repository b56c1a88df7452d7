/*
 * Turns stored preferences into the values that the program works with, and supplies a fallback
 * where a field may be missing. Simple selectors come from `preference`, which needs only the
 * `preferences` part of the state. The later ones build on them: a view type is mapped to the
 * assessments that it shows, and the theme goes from the stored choice through the system's scheme
 * and the flags to the canvas colour. Fallback objects are shared or memoized, because react-redux
 * takes a new reference for a change.
 */
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { colours } from '../ui/colours.ts'
import { detectLocale } from '../ui/locales/locale.ts'
import {
  AssessmentColorType,
  CloseUpsAssessmentViewType,
  DEFAULT_FILENAME_FORMULA,
  defaultThumbnailDisplay,
  MainPanelAssessmentViewType,
  type Preferences,
  type ThumbnailDisplay,
} from './model/preferences.ts'

/**
 * Reads a preference. Records of earlier versions lack newer fields, and the value for a missing field may differ from
 * that of a new installation. `??` also replaces null, and `||` every empty value.
 */
const preference =
  <Value>(read: (preferences: Preferences) => Value) =>
  (state: Pick<RootState, 'preferences'>) =>
    read(state.preferences)
/**
 * Replaces undefined alone, so a stored false survives where `||` would lose it: missing(false,
 * true) is false, while missing(undefined, true) is true. A stored null is passed on as it is.
 */
const missing = <Value>(value: Value | undefined, fallback: Value): Value => (value === undefined ? fallback : value)

export const selectKeyboardShortcutOverrides = preference(p => p.keyboardShortcuts)
export const selectAssessmentColorType = preference(
  p => p.assessments.assessmentColorType || AssessmentColorType.redYellowClear,
)
export const selectCloseUpsAssessmentViewType = preference(p => p.assessments.closeUpsAssessmentViewType)
export const selectMainPanelAssessmentViewType = preference(p => p.assessments.mainPanelAssessmentViewType)
export const selectAssessmentsOnZoomedFaces = preference(p => p.assessments.assessmentsOnZoomedFaces)
export const selectGridThumbnailWidth = preference(p => p.grid.thumbnailWidth)
const thumbnailDisplay = memoize(
  (stored: Preferences['loupeViewThumbnails']): ThumbnailDisplay => ({ ...defaultThumbnailDisplay, ...stored }),
)
/**
 * The spread builds a new object, so it runs behind `memoize` instead of directly in the selector.
 * Stored fields win over the defaults, and a record without the group gives the defaults alone,
 * since spreading undefined adds nothing.
 */
export const selectThumbnailDisplay = preference(p => thumbnailDisplay(p.loupeViewThumbnails))
export const selectFilenameFormula = preference(p => p.import.filenameFormula || DEFAULT_FILENAME_FORMULA)
export const selectScenesViewSortOrder = preference(p => p.scenesViewSortOrder || 'chronological')
export const selectRatingsAutoAdvance = preference(p => p.ratings.ratingsAutoAdvance)
export const selectClearOnReRate = preference(p => p.ratings.clearOnReRate)
export const selectFilmstripVisibility = preference(p => p.filmstrip.filmstripVisible)
export const selectFilmstripPosition = preference(p => p.filmstrip.filmstripPosition)
export const selectCanvasBackgroundColor = preference(p => p.canvas.backgroundColor)
export const selectThemePreference = preference(p => p.theme ?? 'system')
export const selectTutorialPromptToastsActive = preference(p => p.toasts.toastsTutorialPromptsActive)
export const selectRatingPromptToastsActive = preference(p => p.toasts.toastsRatingPromptsActive)
export const selectZoomPromptToastsActive = preference(p => p.toasts.toastsZoomPromptsActive)
export const selectAutoArchiveProjects = preference(p => p.archive.autoArchiveProjects)
export const selectGeneratePreviewsActive = preference(p => p.import.generatePreviewsActive)
export const selectApplyTopPresetByDefault = preference(p => missing(p.import.applyTopPresetByDefault, true))
export const selectUseFolderNameAsProjectName = preference(p => p.import.useFolderNameAsProjectName)
export const selectShowPromptToStartIngestWhenCardMounted = preference(p =>
  missing(p.import.showPromptToStartIngestWhenCardMounted, true),
)
export const selectCloseUpsPanelWidth = preference(p => p.closeUpsPanelWidth || 28)
export const selectDefaultView = preference(p => p.defaultView || 'loupe')
export const selectDefaultSortOrder = preference(p => p.import.defaultSortOrder ?? 'sceneRank')
export const selectDemoModeEnabled = preference(p => p.demoMode?.enableDemoMode ?? false)
export const selectDemoProjectPath = preference(p => p.demoMode?.demoProjectPath)
/**
 * Both the group and its field may be missing, and either counts as enabled.
 * `toggleFirstPassPlusEnabled` assumes the same fallback, so the two must change together.
 */
export const selectFirstPassPlusEnabled = preference(p => p.firstPassPlus?.enabled ?? true)
export const selectFirstPassPlusStrengthPresetId = preference(p => p.firstPassPlus?.strengthPresetId)
export const selectVisibleSortOptions = preference(p => p.visibleSortOptions)
export const selectOptInImageDataCollection = preference(p => p.optInImageDataCollection ?? false)
export const selectAppLocalePreference = preference(p => p.appLocale ?? 'system')
/** Returns the language of the window. */
export const selectLocale = preference(({ appLocale = 'system' }) =>
  appLocale === 'system' ? detectLocale() : appLocale,
)
export const selectProjectsSortKey = preference(p => p.projectsSortKey ?? 'createdAt')
export const selectProjectsSortDirection = preference(p => p.projectsSortDirection ?? 'desc')
export const selectAutoRateMappings = preference(p => p.autoRate ?? NO_MAPPINGS)
/**
 * The fallback equals `standard` of ingestNoDuplicates in the synced settings, so applying the
 * standards to a record without this field finds no difference and dispatches nothing.
 */
export const selectDontIncludeDuplicates = preference(p => p.import.dontIncludeDuplicates ?? false)
export const selectRenameFilesOnIngest = preference(p => p.import.renameFiles ?? false)
export const selectDuplicateStackModePreference = preference(p => missing(p.import.duplicateStackMode, 'dont-stack'))
export const selectDuplicateStackModalDismissalCount = preference(p => p.import.duplicateStackModalDismissalCount ?? 0)

/**
 * One shared object gives callers without mappings the same reference. It may stand below
 * selectAutoRateMappings because the selector reads it when called, after the module has loaded.
 */
const NO_MAPPINGS: NonNullable<Preferences['autoRate']> = {}

// ------------------------------------------------------------------------------------ derived from several fields

export const selectCloseUpsAssessmentsVisible = (state: Pick<RootState, 'preferences'>) =>
  selectCloseUpsAssessmentViewType(state) !== CloseUpsAssessmentViewType.none
/**
 * A missing view type differs from `none` and so counts as visible, which agrees with the
 * `eyesFocus` fallback of selectShownInPhotograph.
 */
export const selectMainPanelAssessmentsVisible = (state: Pick<RootState, 'preferences'>) =>
  selectMainPanelAssessmentViewType(state) !== MainPanelAssessmentViewType.none

/** Whether assessments of eyes and of focus are shown. */
interface ShownAssessments {
  eyes: boolean
  focus: boolean
}
/**
 * These constants are handed out by reference, so a view type gives the same object each time.
 * Callers must not change them.
 */
const both: ShownAssessments = { eyes: true, focus: true }
const eyesAlone: ShownAssessments = { eyes: true, focus: false }
const focusAlone: ShownAssessments = { eyes: false, focus: true }
const neither: ShownAssessments = { eyes: false, focus: false }
export const selectShownInPhotograph = (state: Pick<RootState, 'preferences'>): ShownAssessments =>
  ({
    [MainPanelAssessmentViewType.eyesFocus]: both,
    [MainPanelAssessmentViewType.eyesOnly]: eyesAlone,
    [MainPanelAssessmentViewType.focusOnly]: focusAlone,
    [MainPanelAssessmentViewType.none]: neither,
  })[selectMainPanelAssessmentViewType(state) ?? MainPanelAssessmentViewType.eyesFocus]
/**
 * The simple and the detailed view of eyes and focus give the same result here;
 * selectCloseUpsDetailedAssessments tells them apart. For example, `eyesOnlyDetailed` gives eyes
 * true and focus false, and a missing type is read as `eyesFocusDetailed`.
 */
export const selectShownInCloseUps = (state: Pick<RootState, 'preferences'>): ShownAssessments =>
  ({
    [CloseUpsAssessmentViewType.eyesFocusSimple]: both,
    [CloseUpsAssessmentViewType.eyesFocusDetailed]: both,
    [CloseUpsAssessmentViewType.eyesOnlyDetailed]: eyesAlone,
    [CloseUpsAssessmentViewType.focusOnlyDetailed]: focusAlone,
    [CloseUpsAssessmentViewType.none]: neither,
  })[selectCloseUpsAssessmentViewType(state) ?? CloseUpsAssessmentViewType.eyesFocusDetailed]

export const selectCloseUpsDetailedAssessments = (state: Pick<RootState, 'preferences'>) => {
  const { eyesFocusDetailed, eyesOnlyDetailed, focusOnlyDetailed } = CloseUpsAssessmentViewType
  // Typed as unknown so that `includes` accepts a view type outside these three, such as `none` or
  // `eyesFocusSimple`, for which the answer is false.
  const detailed: unknown[] = [eyesFocusDetailed, eyesOnlyDetailed, focusOnlyDetailed]
  return detailed.includes(selectCloseUpsAssessmentViewType(state))
}

/**
 * Replaces 'system' with the scheme of the operating system: with a stored 'system' and a
 * `systemTheme` of 'dark' the result is 'dark'. A stored 'light' wins over it.
 */
export const selectEffectiveTheme = (state: Pick<RootState, 'preferences' | 'systemTheme'>) => {
  const theme = selectThemePreference(state)
  return theme === 'system' ? state.systemTheme : theme
}

/**
 * Returns the theme of the window. It is dark only while the flag allows it. Until any flag is known, the
 * photographer's choice counts.
 */
export const selectShownTheme = (state: Pick<RootState, 'preferences' | 'systemTheme' | 'surroundings'>) => {
  // The count keeps an empty flag record from being read as a refusal, which would show a dark
  // window as light until the flags arrive. With flags {} and a stored 'dark' the result is
  // 'dark'; once some flag is known and darkMode is not enabled, it is 'light'.
  const isRefused = Object.keys(state.surroundings.flags).length > 0 && !selectIsFlagEnabled(state, 'darkMode')
  return isRefused ? 'light' : selectEffectiveTheme(state)
}

/** Returns the colour around the large picture. A light background would be blinding in a dark window. */
export const selectCanvasColour = (state: Pick<RootState, 'preferences' | 'systemTheme' | 'surroundings'>) =>
  selectShownTheme(state) === 'dark' ? colours.stealthBomber : selectCanvasBackgroundColor(state)

type Ranking = Pick<RootState, 'preferences' | 'surroundings'>
/**
 * Both conditions must hold. A record without `firstPassPlus` counts as enabled, so for it the
 * flag alone decides.
 */
export const selectZudav2OvivAvailable = (state: Ranking) =>
  selectFirstPassPlusEnabled(state) && selectIsFlagEnabled(state, 'zudav2Oviv')
