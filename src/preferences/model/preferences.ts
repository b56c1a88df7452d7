/*
 * Describes the user's settings once, as a zod schema, and takes both the run-time check and the
 * static types from it. The constant objects at the top list the permitted values, and most of
 * them feed the schema through `z.enum`, so a value added there widens the check and the type
 * together. The defaults at the end are typed by the inferred types, so the compiler reports a
 * required setting that has none. Nothing here reads or writes storage, and the schema does not
 * apply the defaults by itself.
 */
import { z } from 'zod'
import { supportedLocales } from '../../ui/locales/locale.ts'

// These are stored as numbers.
export const AssessmentColorType = {
  redYellowClear: 0,
  redYellowGreen: 1,
  redOrangeYellowClear: 2,
  redOrangeYellowLightGreenGreen: 3,
  totalGradient: 4,
} as const
/**
 * The type shares its name with the constant, so one import serves both as value and as type. It
 * resolves to 0 | 1 | 2 | 3 | 4. Since the numbers are stored, renumbering would give settings
 * already saved another meaning.
 */
export type AssessmentColorType = Values<typeof AssessmentColorType>

/**
 * These numbers are not interchangeable with those of `CloseUpsAssessmentViewType`: 1 is
 * `eyesOnly` here but `eyesFocusDetailed` there, and `none` is 3 here but 4 there.
 */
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

// These are not stored, but derived from the current keys.
export const ArrowControlSetting = {
  imageLeftRightFaceUpDown: 0,
  imageUpDownFaceLeftRight: 1,
  userCustom: 'userCustom',
} as const
/**
 * The numbers also decide an order. As keys of `arrowControlShortcutSchemes` they are enumerated
 * in ascending order, however the object is written, so 0 comes first in its pair. Swapping the
 * two numbers would swap the layouts' positions. `userCustom` has no layout there.
 */
export type ArrowControlSetting = Values<typeof ArrowControlSetting>
export const RatingControlType = {
  standard: 'standard',
  photoMechanic: 'photoMechanic',
  userCustom: 'userCustom',
} as const
export type RatingControlType = Values<typeof RatingControlType>

/**
 * Must stay in ascending order, because the schema takes entries 0 and 4 as its limits and the
 * default is entry 2, which is 380. Numbers between the steps pass too: 333 is valid, 620 is not.
 * A sixth width at the end would be refused until the upper index moves with it.
 */
export const gridThumbnailWidths = [250, 300, 380, 460, 600] as const

/** What auto-rate does to the images of one class. */
const autoRateMapping = z.union([
  z.object({ type: z.literal('rating'), value: z.literal([1, 2, 3, 4, 5]) }),
  z.object({ type: z.literal('color'), value: z.enum(['Red', 'Yellow', 'Green', 'Blue', 'Purple']) }),
  z.object({ type: z.literal('tag'), value: z.enum(['tagged', 'rejected']) }),
  z.object({ type: z.enum(['none', 'clear']) }),
])
/**
 * Check `type` before reading `value`, since `none` and `clear` have none. zod drops unknown keys,
 * so a stored { type: 'none', value: 3 } is read as { type: 'none' }.
 */
export type AutoRateMapping = z.infer<typeof autoRateMapping>
/**
 * Stored mappings may leave out some of these classes, but `defaultAutoRateMapping` must name them
 * all, so a new class does not compile until it has a default there.
 */
const autoRateClass = z.enum([
  'shootHighlight',
  'bestInScene',
  'aboveAverage',
  'average',
  'belowAverage',
  'undesirable',
])
export type FirstPassPlusClass = z.infer<typeof autoRateClass>

/** One part of new file names: a date, a number, a text or a separator. */
const filenameFormulaBlock = z.object({
  key: z.string(),
  type: z.string(),
  param: z.string().optional(),
  required: z.boolean().optional(),
})
/**
 * Only `key` and `type` must be present. `type` is a plain string, so the schema also accepts
 * kinds of block that this version does not know.
 */
export type FilenameFormulaBlock = z.infer<typeof filenameFormulaBlock>

/**
 * The user's settings on this machine. Other versions may have stored them: earlier ones lack the optional parts, and
 * later ones may have values that this one does not know.
 */
export const preferencesSchema = z.object({
  assessments: z.object({
    assessmentColorType: z.enum(AssessmentColorType).optional(),
    mainPanelAssessmentViewType: z.enum(MainPanelAssessmentViewType).optional(),
    closeUpsAssessmentViewType: z.enum(CloseUpsAssessmentViewType).optional(),
    /** Whether faces keep their assessment icons while zoomed in. */
    assessmentsOnZoomedFaces: z.boolean(),
    assessmentsOn: z.boolean().optional(),
    ignoreBackgroundFacesEnabled: z.boolean().optional(),
  }),
  ratings: z.object({ ratingsAutoAdvance: z.boolean(), clearOnReRate: z.boolean() }),
  toasts: z.object({
    toastsRatingPromptsActive: z.boolean(),
    toastsTutorialPromptsActive: z.boolean(),
    toastsZoomPromptsActive: z.boolean(),
  }),
  archive: z.object({ autoArchiveProjects: z.boolean() }),
  filmstrip: z.object({
    filmstripPosition: z.enum(['leftSide', 'bottom']),
    filmstripVisible: z.enum(FilmstripVisibility),
  }),
  canvas: z.object({ backgroundColor: z.string().regex(/^#[\da-f]{6}$/i) }),
  /** The keys that the user has changed, by command. */
  keyboardShortcuts: z.record(z.string(), z.string()),
  grid: z.object({ thumbnailWidth: z.number().min(gridThumbnailWidths[0]).max(gridThumbnailWidths[4]) }),
  loupeViewThumbnails: z
    .object({
      showFilenamesOnThumbnails: z.boolean().optional(),
      showRatingsOnThumbnails: z.boolean().optional(),
      assessmentDisplayMode: z.enum(['full', 'minimal', 'hidden']).optional(),
      thumbnailSize: z.enum(['small', 'medium', 'large']).optional(),
    })
    .optional(),
  import: z.object({
    generatePreviewsActive: z.boolean(),
    useFolderNameAsProjectName: z.boolean(),
    filenameFormula: z.array(filenameFormulaBlock).nullish(),
    defaultSortOrder: z.enum(['captureTime', 'sceneRank', 'filename']).nullish(),
    showPromptToStartIngestWhenCardMounted: z.boolean().optional(),
    dontIncludeDuplicates: z.boolean().optional(),
    renameFiles: z.boolean().optional(),
    duplicateStackMode: z.enum(['stack', 'dont-stack']).optional(),
    duplicateStackModalDismissalCount: z.number().optional(),
    duplicateStackModalAutoSuppressed: z.boolean().optional(),
    duplicateStackPreferenceRemembered: z.boolean().optional(),
    applyTopPresetByDefault: z.boolean().optional(),
  }),
  /** The width in percent of the window. */
  closeUpsPanelWidth: z.number().min(0).max(100).optional(),
  scenesViewSortOrder: z.enum(['chronological', 'reverseChronological', 'assessmentRank']).optional(),
  defaultView: z.enum(['loupe', 'grid']).optional(),
  demoMode: z.object({ enableDemoMode: z.boolean(), demoProjectPath: z.string().optional() }).optional(),
  firstPassPlus: z.object({ enabled: z.boolean().optional(), strengthPresetId: z.string().optional() }).optional(),
  visibleSortOptions: z.array(z.string()),
  optInImageDataCollection: z.boolean().optional(),
  appLocale: z.enum(['system', ...supportedLocales]).optional(),
  theme: z.enum(['system', 'dark', 'light']).optional(),
  autoRate: z.partialRecord(autoRateClass, autoRateMapping).optional(),
  projectsSortKey: z.enum(['createdAt', 'name']).optional(),
  projectsSortDirection: z.enum(['asc', 'desc']).optional(),
})
/**
 * This is the type after parsing. An optional setting that was not stored is undefined here, and a
 * single invalid value makes the parse of the whole object fail.
 */
export type Preferences = z.infer<typeof preferencesSchema>
/**
 * A command that is absent has its default keys. The values are checked only as strings, not as
 * valid key combinations.
 */
export type ShortcutOverrides = Preferences['keyboardShortcuts']
/**
 * The stored setting may be null as well as undefined; both are removed here.
 */
export type DefaultSortOrder = NonNullable<Preferences['import']['defaultSortOrder']>
export type ScenesViewSortOrder = NonNullable<Preferences['scenesViewSortOrder']>
export type AppLocale = NonNullable<Preferences['appLocale']>
export type ThemePreference = NonNullable<Preferences['theme']>
/** What thumbnails in the filmstrip show, and their size. */
export type ThumbnailDisplay = Required<NonNullable<Preferences['loupeViewThumbnails']>>

/**
 * The keys are made once, when the module loads, so they differ from run to run but stay the same
 * within one. The array is shared with `defaultPreferences`, so changing it in place would change
 * the default as well.
 */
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

/**
 * `Required` makes the compiler insist on all four settings. A stored { thumbnailSize: 'large' }
 * spread over this object therefore still has the other three.
 */
export const defaultThumbnailDisplay: ThumbnailDisplay = {
  showFilenamesOnThumbnails: false,
  showRatingsOnThumbnails: true,
  assessmentDisplayMode: 'full',
  thumbnailSize: 'medium',
}

/**
 * The compiler checks the shape but not the limits in the schema, so keep those in mind when
 * editing: `closeUpsPanelWidth` within 0 to 100, the colour as # and six hex digits. Some optional
 * settings have no default, such as `defaultSortOrder` and `projectsSortKey`, and can still be
 * undefined.
 */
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
  loupeViewThumbnails: defaultThumbnailDisplay,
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

/**
 * Gives the union of an object's values. It depends on `as const`: without that, { a: 0, b: 1 }
 * would yield number instead of 0 | 1.
 */
type Values<T> = T[keyof T]
