/*
 * Holds the stored preferences and the system's colour scheme as two Redux slices. Reducers built
 * with `set` write one payload into the Immer draft, the toggles invert what is stored, and a few
 * merge into groups that a record may lack. The settings that the cloud account carries have two
 * ways in: the single setters for the photographer's changes and `applyCloudSettings` for values
 * from the account. The sync listens for the setters alone, so using one of them for an account
 * value would send that value back.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { dequal } from 'dequal'
import { platform } from '../core/platform.ts'
import { arrowControlShortcutSchemes, chooseScheme, ratingControlShortcutSchemes } from './model/keySchemes.ts'
import {
  type AppLocale,
  ArrowControlSetting,
  type AssessmentColorType,
  type AutoRateMapping,
  type CloseUpsAssessmentViewType,
  type DefaultSortOrder,
  defaultAutoRateMapping,
  defaultPreferences,
  defaultThumbnailDisplay,
  type FilenameFormulaBlock,
  type FilmstripVisibility,
  type FirstPassPlusClass,
  type MainPanelAssessmentViewType,
  type Preferences,
  RatingControlType,
  type ScenesViewSortOrder,
  type ThemePreference,
  type ThumbnailDisplay,
} from './model/preferences.ts'

/**
 * Adds both fields to the type alone. They exist at run time only if the store registers these
 * slices under the same names.
 */
declare module '../core/store.ts' {
  interface RootState {
    preferences: Preferences
    systemTheme: SystemTheme
  }
}

/** After this many dismissals, duplicates are no longer offered for stacking. */
const DISMISSALS_UNTIL_SUPPRESSED = 5

/** Makes a reducer that stores its payload with `write`. */
const set =
  <Value>(write: (state: Preferences, value: Value) => void) =>
  (state: Preferences, { payload }: PayloadAction<Value>) =>
    write(state, payload)

export const preferences = createSlice({
  name: 'preferences',
  initialState: defaultPreferences,
  reducers: {
    setAssessmentColorType: set<AssessmentColorType>((s, value) => void (s.assessments.assessmentColorType = value)),
    setMainPanelAssessmentViewType: set<MainPanelAssessmentViewType>((s, value) => {
      // The braces do what `void` does in the one-line writers: `set` returns the result of
      // `write`, and Immer throws when a reducer both changes its draft and returns another value.
      s.assessments.mainPanelAssessmentViewType = value
    }),
    setCloseupsAssessmentViewType: set<CloseUpsAssessmentViewType>((s, value) => {
      s.assessments.closeUpsAssessmentViewType = value
    }),
    setAssessmentsOn: set<boolean>((s, value) => void (s.assessments.assessmentsOn = value)),
    setAssessmentOnZoomedFaces: set<boolean>((s, value) => void (s.assessments.assessmentsOnZoomedFaces = value)),

    // Destructuring yields the nested draft, so changing its property is recorded. Assigning to
    // `ratings` itself would change nothing in the state.
    toggleRatingAutoAdvance({ ratings }) {
      ratings.ratingsAutoAdvance = !ratings.ratingsAutoAdvance
    },
    toggleClearOnReRate({ ratings }) {
      ratings.clearOnReRate = !ratings.clearOnReRate
    },
    toggleToastsRatingPromptsActive({ toasts }) {
      toasts.toastsRatingPromptsActive = !toasts.toastsRatingPromptsActive
    },
    toggleToastsTutorialPromptsActive({ toasts }) {
      toasts.toastsTutorialPromptsActive = !toasts.toastsTutorialPromptsActive
    },
    toggleToastsZoomPromptsActive({ toasts }) {
      toasts.toastsZoomPromptsActive = !toasts.toastsZoomPromptsActive
    },
    toggleAutoArchiveProjects({ archive }) {
      archive.autoArchiveProjects = !archive.autoArchiveProjects
    },
    setFilmstripPosition: set<'leftSide' | 'bottom'>((s, value) => void (s.filmstrip.filmstripPosition = value)),
    setFilmstripVisibility: set<FilmstripVisibility>((s, value) => void (s.filmstrip.filmstripVisible = value)),
    setCanvasBackgroundColor: set<string>((s, value) => void (s.canvas.backgroundColor = value)),

    setArrowControlSetting: set<ArrowControlSetting>((s, layout) => {
      // Takes the usual scheme out of the table, so that `others` holds just the deviating ones.
      // For `imageUpDownFaceLeftRight` the lookup below then finds nothing and falls back to
      // `usual`, as it does for an unknown layout.
      const { [ArrowControlSetting.imageUpDownFaceLeftRight]: usual, ...others } = arrowControlShortcutSchemes
      const scheme = layout in others ? others[layout as keyof typeof others] : usual
      s.keyboardShortcuts = chooseScheme(s.keyboardShortcuts, { scheme, usual }, platform)
    }),
    setRatingControlType: set<RatingControlType>((s, layout) => {
      const { [RatingControlType.standard]: usual, ...others } = ratingControlShortcutSchemes
      const scheme = layout in others ? others[layout as keyof typeof others] : usual
      // Arrow and rating schemes share one map of overrides, so the current map goes in as well
      // and the result replaces it.
      s.keyboardShortcuts = chooseScheme(s.keyboardShortcuts, { scheme, usual }, platform)
    }),
    setCustomKeyboardShortcut: set<{ id: string; combo: string }>((s, { id, combo }) => {
      s.keyboardShortcuts[id] = combo
    }),
    resetCustomKeyboardShortcuts(state) {
      state.keyboardShortcuts = {}
    },
    /** Reads the keyboard preferences file, which people edit by hand. Values that are no text are ignored. */
    loadKeyboardPreferences: set<Record<string, unknown>>((s, file) => {
      // An entry of 'default' is dropped too, so its shortcut has no override: { a: 'x', b:
      // 'default', c: 3 } leaves { a: 'x' }.
      const entries = Object.entries(file).filter(
        (entry): entry is [string, string] => typeof entry[1] === 'string' && entry[1] !== 'default',
      )
      const keys = Object.fromEntries(entries)
      // The file replaces the whole map, so an override that it lacks is removed. With equal
      // contents the old object stays, and nothing that depends on its reference updates. The
      // spread gives `dequal` a plain object instead of the draft.
      if (!dequal(keys, { ...s.keyboardShortcuts })) s.keyboardShortcuts = keys
    }),

    setGridViewThumbnailWidth: set<number>((s, value) => void (s.grid.thumbnailWidth = value)),
    setThumbnailDisplay: set<Partial<ThumbnailDisplay>>((s, change) => {
      // Later spreads win: the change over the stored fields, and those over the defaults. Even a
      // partial change thus stores the defaults of the other fields.
      s.loupeViewThumbnails = { ...defaultThumbnailDisplay, ...s.loupeViewThumbnails, ...change }
    }),

    setGeneratePreviewsActive: set<boolean>((s, value) => void (s.import.generatePreviewsActive = value)),
    setApplyTopPresetByDefault: set<boolean>((s, value) => void (s.import.applyTopPresetByDefault = value)),
    setUseFolderNameAsProjectName: set<boolean>((s, value) => void (s.import.useFolderNameAsProjectName = value)),
    setScenesViewSortOrder: set<ScenesViewSortOrder>((s, value) => void (s.scenesViewSortOrder = value)),
    setCloseUpsPanelWidth: set<number>((s, value) => void (s.closeUpsPanelWidth = value)),
    setFilenameFormula: set<FilenameFormulaBlock[]>((s, value) => void (s.import.filenameFormula = value)),
    setDefaultView: set<'loupe' | 'grid'>((s, value) => void (s.defaultView = value)),
    setShowPromptToStartIngestWhenCardMounted: set<boolean>((s, value) => {
      s.import.showPromptToStartIngestWhenCardMounted = value
    }),
    setDefaultSortOrder: set<DefaultSortOrder>((s, value) => void (s.import.defaultSortOrder = value)),
    setDontIncludeDuplicates: set<boolean>((s, value) => void (s.import.dontIncludeDuplicates = value)),
    setRenameFiles: set<boolean>((s, value) => void (s.import.renameFiles = value)),

    setDuplicateStackMode: set<'stack' | 'dont-stack'>((s, value) => void (s.import.duplicateStackMode = value)),
    recordDuplicateStackModalDismissal(state) {
      const count = (state.import.duplicateStackModalDismissalCount ?? 0) + 1
      state.import.duplicateStackModalDismissalCount = count
      // The comparison uses the new count: with 4 stored, this dismissal makes 5 and sets the
      // flag. A missing count starts from 0.
      if (count >= DISMISSALS_UNTIL_SUPPRESSED) state.import.duplicateStackModalAutoSuppressed = true
    },
    resetDuplicateStackModalDismissals(state) {
      state.import.duplicateStackModalDismissalCount = 0
    },
    setDuplicateStackPreferenceRemembered: set<boolean>((s, value) => {
      s.import.duplicateStackPreferenceRemembered = value
    }),

    toggleDemoMode(state) {
      state.demoMode = { ...state.demoMode, enableDemoMode: !state.demoMode?.enableDemoMode }
    },
    setDemoProjectPath: set<string>((s, demoProjectPath) => {
      // The order matters: false fills in only for a missing flag, so choosing a path does not
      // switch a running demo mode off.
      s.demoMode = { enableDemoMode: false, ...s.demoMode, demoProjectPath }
    }),
    toggleFirstPassPlusEnabled(state) {
      // Missing means enabled, as in selectFirstPassPlusEnabled. Without the fallback, the first
      // toggle would store true and seem to do nothing.
      state.firstPassPlus = { ...state.firstPassPlus, enabled: !(state.firstPassPlus?.enabled ?? true) }
    },
    setFirstPassPlusStrengthPreset: set<string>((s, strengthPresetId) => {
      s.firstPassPlus = { enabled: true, ...s.firstPassPlus, strengthPresetId }
    }),
    setProjectsSortKey: set<'createdAt' | 'name'>((s, value) => void (s.projectsSortKey = value)),
    setProjectsSortDirection: set<'asc' | 'desc'>((s, value) => void (s.projectsSortDirection = value)),
    setVisibleSortOptions: set<string[]>((s, value) => void (s.visibleSortOptions = value)),
    setOptInImageDataCollection: set<boolean>((s, value) => void (s.optInImageDataCollection = value)),

    applyCloudSettings: set<{
      optInImageDataCollection?: boolean
      filenameFormula?: FilenameFormulaBlock[]
      dontIncludeDuplicates?: boolean
      renameFiles?: boolean
    }>((s, { optInImageDataCollection, filenameFormula, dontIncludeDuplicates, renameFiles }) => {
      // Each synced setting dispatches with its own field alone, so undefined means not included.
      // The test is against undefined because false is a value to store.
      if (optInImageDataCollection !== undefined) s.optInImageDataCollection = optInImageDataCollection
      if (filenameFormula) s.import.filenameFormula = filenameFormula
      if (dontIncludeDuplicates !== undefined) s.import.dontIncludeDuplicates = dontIncludeDuplicates
      if (renameFiles !== undefined) s.import.renameFiles = renameFiles
    }),
    setAppLocale: set<AppLocale>((s, value) => void (s.appLocale = value)),
    setTheme: set<ThemePreference>((s, value) => void (s.theme = value)),
    setAutoRateMapping: set<{ assessmentType: FirstPassPlusClass; mapping: AutoRateMapping }>(
      (s, { assessmentType, mapping }) => {
        // The first change copies in the default mappings of the other classes, so that they are
        // stored along with the new one. Later changes start from what is stored.
        s.autoRate = { ...(s.autoRate ?? defaultAutoRateMapping), [assessmentType]: mapping }
      },
    ),
    /** A group in the payload replaces the whole group. */
    setPreferences: (state, { payload }: PayloadAction<Partial<Preferences>>) => ({ ...state, ...payload }),
  },
})
export const preferencesActions = preferences.actions

type SystemTheme = 'dark' | 'light'
export const DARK_SCHEME = '(prefers-color-scheme: dark)'

/** The colour scheme that the operating system asks for. */
export const systemTheme = createSlice({
  name: 'systemTheme',
  // A function, so the system is asked when the store first needs the state rather than when the
  // module loads. Without `matchMedia` the whole chain gives undefined, hence 'light'.
  initialState: (): SystemTheme => (globalThis.matchMedia?.(DARK_SCHEME).matches ? 'dark' : 'light'),
  reducers: {
    // The state is a plain string, which cannot be changed as a draft, so the payload is returned
    // as the new state.
    systemThemeChanged: (_, { payload }: PayloadAction<SystemTheme>) => payload,
  },
})
export const { systemThemeChanged } = systemTheme.actions
