import type { ColorLabel } from '../../../platform/engine/contract.ts'
import type { AcceleratorString } from '../../ui/keys/accelerators.ts'

// Stored as their numbers.
export const AssessmentColorType = {
  redYellowClear: 0,
  redYellowGreen: 1,
  redOrangeYellowClear: 2,
  redOrangeYellowLightGreenGreen: 3,
  totalGradient: 4,
} as const
export type AssessmentColorType = Values<typeof AssessmentColorType>

export const MainPanelAssessmentViewType = { eyesFocus: 0, eyesOnly: 1, focusOnly: 2, none: 3 } as const
export type MainPanelAssessmentViewType = Values<typeof MainPanelAssessmentViewType>

export const CloseUpsAssessmentViewType = {
  eyesFocusSimple: 0,
  eyesFocusDetailed: 1,
  eyesOnlyDetailed: 2,
  focusOnlyDetailed: 3,
  none: 4,
} as const
export type CloseUpsAssessmentViewType = Values<typeof CloseUpsAssessmentViewType>

export const FilmstripVisibility = { alwaysOn: 'alwaysOn', hidden: 'hidden' } as const
export type FilmstripVisibility = Values<typeof FilmstripVisibility>

// Not stored: read off the keys in force.
export const ArrowControlSetting = {
  imageLeftRightFaceUpDown: 0,
  imageUpDownFaceLeftRight: 1,
  userCustom: 'userCustom',
} as const
export type ArrowControlSetting = Values<typeof ArrowControlSetting>
export const RatingControlType = {
  standard: 'standard',
  photoMechanic: 'photoMechanic',
  userCustom: 'userCustom',
} as const
export type RatingControlType = Values<typeof RatingControlType>

/** What the user has set on this machine. Stored by earlier versions too, which lacked the optional parts. */
export interface Preferences {
  assessments: {
    assessmentColorType?: AssessmentColorType
    mainPanelAssessmentViewType?: MainPanelAssessmentViewType
    closeUpsAssessmentViewType?: CloseUpsAssessmentViewType
    /** Faces keep their assessment icons while zoomed in. */
    assessmentsOnZoomedFaces: boolean
    assessmentsOn?: boolean
    ignoreBackgroundFacesEnabled?: boolean
  }
  ratings: { ratingsAutoAdvance: boolean; clearOnReRate: boolean }
  toasts: { toastsRatingPromptsActive: boolean; toastsTutorialPromptsActive: boolean; toastsZoomPromptsActive: boolean }
  archive: { autoArchiveProjects: boolean }
  filmstrip: { filmstripPosition: 'leftSide' | 'bottom'; filmstripVisible: FilmstripVisibility }
  canvas: { backgroundColor: string }
  /** Only the commands whose keys the user changed. */
  keyboardShortcuts: ShortcutOverrides
  grid: { thumbnailWidth: number }
  loupeViewThumbnails?: LoupeViewThumbnails
  import: {
    generatePreviewsActive: boolean
    useFolderNameAsProjectName: boolean
    filenameFormula?: FilenameFormulaBlock[] | null
    defaultSortOrder?: DefaultSortOrder | null
    showPromptToStartIngestWhenCardMounted?: boolean
    dontIncludeDuplicates?: boolean
    renameFiles?: boolean
    duplicateStackMode?: 'stack' | 'dont-stack'
    duplicateStackModalDismissalCount?: number
    duplicateStackModalAutoSuppressed?: boolean
    duplicateStackPreferenceRemembered?: boolean
    applyTopPresetByDefault?: boolean
  }
  /** Percent of the window. */
  closeUpsPanelWidth?: number
  scenesViewSortOrder?: ScenesViewSortOrder
  defaultView?: 'loupe' | 'grid'
  demoMode?: { enableDemoMode: boolean; demoProjectPath?: string }
  firstPassPlus?: { enabled?: boolean; strengthPresetId?: string }
  visibleSortOptions: string[]
  optInImageDataCollection?: boolean
  appLocale?: AppLocale
  theme?: ThemePreference
  autoRate?: Partial<Record<FirstPassPlusClass, AutoRateMapping>>
  projectsSortKey?: 'createdAt' | 'name'
  projectsSortDirection?: 'asc' | 'desc'
}
export type ShortcutOverrides = Record<string, AcceleratorString>
export type DefaultSortOrder = 'captureTime' | 'sceneRank' | 'filename'
export type ScenesViewSortOrder = 'chronological' | 'reverseChronological' | 'assessmentRank'
export type AppLocale = 'system' | 'en-US' | 'en-GB' | 'es' | 'de'
export type ThemePreference = 'system' | 'dark' | 'light'

export interface LoupeViewThumbnails {
  showFilenamesOnThumbnails?: boolean
  showRatingsOnThumbnails?: boolean
  assessmentDisplayMode?: 'full' | 'minimal' | 'hidden'
  thumbnailSize?: 'small' | 'medium' | 'large'
}

export type FirstPassPlusClass =
  'shootHighlight' | 'bestInScene' | 'aboveAverage' | 'average' | 'belowAverage' | 'undesirable'
/** What auto-rate does to the images of one class. */
export type AutoRateMapping =
  | { type: 'rating'; value: 1 | 2 | 3 | 4 | 5 }
  | { type: 'color'; value: ColorLabel }
  | { type: 'tag'; value: 'tagged' | 'rejected' }
  | { type: 'none' }
  | { type: 'clear' }

/** One piece of the names that files get: a date part, a number, a text, a divider. */
export interface FilenameFormulaBlock {
  key: string
  type: string
  param?: string
  required?: boolean
}

export const DEFAULT_FILENAME_FORMULA: FilenameFormulaBlock[] = [
  { type: 'projectName' },
  { type: '_' },
  { type: 'seqFrom', param: '0001', required: true },
].map(block => ({ key: crypto.randomUUID(), ...block }))

export const defaultAutoRateMapping: Record<FirstPassPlusClass, AutoRateMapping> = {
  shootHighlight: { type: 'none' },
  bestInScene: { type: 'none' },
  aboveAverage: { type: 'none' },
  average: { type: 'none' },
  belowAverage: { type: 'none' },
  undesirable: { type: 'none' },
}

export const gridThumbnailWidths = [250, 300, 380, 460, 600] as const

export const defaultLoupeViewThumbnails: Required<LoupeViewThumbnails> = {
  showFilenamesOnThumbnails: false,
  showRatingsOnThumbnails: true,
  assessmentDisplayMode: 'full',
  thumbnailSize: 'medium',
}

export const defaultPreferences: Preferences = {
  assessments: {
    assessmentColorType: AssessmentColorType.redOrangeYellowLightGreenGreen,
    mainPanelAssessmentViewType: MainPanelAssessmentViewType.eyesFocus,
    closeUpsAssessmentViewType: CloseUpsAssessmentViewType.eyesFocusDetailed,
    assessmentsOnZoomedFaces: true,
    assessmentsOn: true,
    ignoreBackgroundFacesEnabled: true,
  },
  ratings: { ratingsAutoAdvance: false, clearOnReRate: false },
  toasts: { toastsRatingPromptsActive: true, toastsTutorialPromptsActive: true, toastsZoomPromptsActive: true },
  archive: { autoArchiveProjects: true },
  filmstrip: { filmstripPosition: 'leftSide', filmstripVisible: FilmstripVisibility.alwaysOn },
  canvas: { backgroundColor: '#DADADA' },
  keyboardShortcuts: {},
  grid: { thumbnailWidth: gridThumbnailWidths[2] },
  loupeViewThumbnails: defaultLoupeViewThumbnails,
  import: {
    generatePreviewsActive: true,
    useFolderNameAsProjectName: true,
    filenameFormula: DEFAULT_FILENAME_FORMULA,
    showPromptToStartIngestWhenCardMounted: true,
    dontIncludeDuplicates: false,
    renameFiles: false,
    duplicateStackMode: 'dont-stack',
    duplicateStackModalDismissalCount: 0,
    duplicateStackModalAutoSuppressed: false,
    duplicateStackPreferenceRemembered: false,
    applyTopPresetByDefault: true,
  },
  closeUpsPanelWidth: 27,
  scenesViewSortOrder: 'assessmentRank',
  defaultView: 'loupe',
  demoMode: { enableDemoMode: false },
  firstPassPlus: { enabled: true },
  visibleSortOptions: ['captureTime', 'sceneRank'],
  optInImageDataCollection: false,
  appLocale: 'system',
  theme: 'system',
  autoRate: defaultAutoRateMapping,
}

type Values<T> = T[keyof T]
