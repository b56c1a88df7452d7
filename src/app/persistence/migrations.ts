/** State stored by an earlier version. Any part can be missing or have another shape. */
// biome-ignore lint/suspicious/noExplicitAny: its shape is what the migrations bring about
export type StoredState = Record<string, any>
type Change = (branch: StoredState) => void

/**
 * The migrations, keyed by version. Each one updates state from before that version. They contain all values
 * themselves, because today's defaults may change.
 */
export const persistMigrations: Readonly<Record<number, (state: StoredState) => void>> = {
  1: preferences(p => {
    p.controls = { arrowControlSetting: 0, ratingControlType: 'standard' }
    group(p, 'assessments').assessmentsOnZoomedFaces = false
  }),
  2: preferences(p => {
    p.grid = { thumbnailWidth: 380 }
  }),
  3: preferences(p => {
    group(p, 'ratings').clearOnReRate = false
  }),
  4: preferences(p => {
    group(p, 'import').generatePreviews = 'ask'
  }),
  5: preferences(p => {
    Object.assign(group(p, 'assessments'), { imageAssessmentsOn: true, imageAssessmentViewType: 0 })
  }),
  6: preferences(p => {
    p.betaFeatures = { scenesViewEnabled: false }
  }),
  7: preferences(p => {
    group(p, 'import').useFolderNameAsProjectName = false
  }),
  8: preferences(p => {
    group(p, 'assessments').ignoreBackgroundFacesEnabled = true
  }),
  9: ({ projects }) => {
    if (!isRecord(projects)) return
    // Values that are not records are dropped, and the rest are keyed anew by their own
    // `projectId`, whatever key they had. If two share an id, the later one wins.
    const entries = Object.values(projects.openProjects ?? {}).filter(isRecord)
    projects.openProjects = Object.fromEntries(
      entries.map(entry => [
        entry.projectId,
        {
          ...entry,
          activeFilterTypes: ['SHOW_BY_RATING', 'SHOW_BY_COLOR', 'SHOW_BY_DISTILL_RATING', 'SHOW_BY_TAGGED'],
          filtersOpen: false,
          savedFilters: {},
        },
      ]),
    )
  },
  10: preferences(p => {
    group(p, 'import').generatePreviewsActive = true
  }),
  11: ({ images }) => {
    if (isRecord(images?.present?.filters)) delete images.present.filters.SHOW_BY_ELIMINATED
  },
  12: preferences(p => {
    p.closeUpsPanelWidth = 27
    const assessments = group(p, 'assessments')
    assessments.mainPanelAssessmentViewType = assessments.assessmentViewType ?? 0
    assessments.closeUpsAssessmentViewType = 1
    assessments.showFaceFrames = false
  }),
  16: preferences(p => {
    group(p, 'archive').autoArchiveProjects = true
  }),
  17: openProjects(entry => {
    entry.activeFilterTypes = [
      'SHOW_BY_RATING',
      'SHOW_BY_COLOR',
      'SHOW_BY_FIRST_PASS_RESULT',
      'SHOW_BY_TAGGED',
      'SHOW_BY_FOLDER',
      'SHOW_BY_FOCUS_SCORE',
      'SHOW_BY_PERSON',
    ]
  }),
  18: preferences(sortByCaptureTime),
  19: openProjects(renameCaptureTime),
  // Every tab gets a random id, so two runs on the same state differ there. Tabs that were already
  // stored are replaced, while the other fields of `tabBar` stay.
  20: state => {
    const entries = Object.entries(state.projects?.openProjects ?? {})
    state.tabBar = {
      ...state.tabBar,
      tabs: entries.map(([entityId, entry]) => ({
        id: crypto.randomUUID(),
        type: 'entity',
        entityType: isRecord(entry) && 'ingestId' in entry ? 'projectWithIngestions' : 'project',
        entityId,
        route: null,
      })),
    }
  },
  21: preferences(p => {
    // A missing or unknown setting finds no layout, and spreading undefined adds nothing. The
    // layouts are spread last, so they win over a stored shortcut for the same command, while
    // others such as `undo` survive.
    const { arrowControlSetting, ratingControlType } = p.controls ?? {}
    p.keyboardShortcuts = {
      ...p.keyboardShortcuts,
      ...formerArrowKeys[arrowControlSetting],
      ...formerRatingKeys[ratingControlType],
    }
  }),
  22: preferences(sortByCaptureTime),
  23: openProjects(renameCaptureTime),
  // without stored steps, the default ones apply
  24: ({ onboarding }) => {
    delete onboarding?.steps
  },
  25: preferences(p => {
    p.visibleSortOptions ??= ['sceneRank', 'captureTime', 'captureTimeReverse', 'filename']
  }),
  26: preferences(p => {
    if (p.visibleSortOptions?.length === 4) p.visibleSortOptions = ['sceneRank', 'captureTime']
  }),
  27: ({ firstPassPlusDebugPreferences }) => {
    delete firstPassPlusDebugPreferences?.sceneRelativeSharpnessBuckets
  },
  28: preferences(p => {
    const colour = p.canvas?.backgroundColor
    // A theme that is already set wins, and without a canvas colour it stays missing. A light
    // canvas gives 'light', which migration 34 then turns into 'system'.
    if (!p.theme && colour) p.theme = isDark(colour) ? 'dark' : 'light'
  }),
  29: openProjects(entry => {
    // Migration 17 already lists SHOW_BY_PERSON, so the set prevents a second one. The order of
    // the other filters is kept.
    entry.activeFilterTypes = [...new Set([...(entry.activeFilterTypes ?? []), 'SHOW_BY_PERSON'])]
  }),
  30: state => {
    for (const key of ['quorrinApi', 'servicesApi', 'frontendApi']) delete state[key]
  },
  31: ({ firstPassPlusDebugPreferences }) => {
    delete firstPassPlusDebugPreferences?.sceneRelativeSharpnessCliffBucketing
  },
  32: ({ preEdit }) => {
    const active: StoredState = preEdit?.activeStyleIdByProject ?? {}
    for (const id of Object.keys(active)) if (String(active[id]).startsWith('placeholder-')) delete active[id]
  },
  33: ({ preEdit }) => {
    if (!isRecord(preEdit)) return
    preEdit.appliedPresetIdsByProject ??= {}
    // The value in `settings` wins over one already in place, and it must be read before the next
    // line deletes it. With neither, the list is empty, which migration 37 turns into null.
    preEdit.lastSelectedPresetIds = preEdit.settings?.appliedPresetIds ?? preEdit.lastSelectedPresetIds ?? []
    delete preEdit.settings?.appliedPresetIds
  },
  34: preferences(p => {
    if (p.theme === 'light') p.theme = 'system'
  }),
  35: ({ preEdit }) => {
    if (!isRecord(preEdit)) return
    delete preEdit.activeByAsset
    preEdit.assetStylesByProject = {}
  },
  36: ({ profiles }) => {
    delete profiles?.shouldShowNewUserEditOptOutVideo
    delete profiles?.shouldShowExperiencedUserEditOptOutVideo
  },
  37: ({ preEdit }) => {
    if (preEdit?.lastSelectedPresetIds?.length === 0) preEdit.lastSelectedPresetIds = null
  },
  38: preferences(p => {
    // Migrations 18 and 22 set 'captureTime' wherever the order was not 'filename', so it need not
    // have been chosen by the user. 'filename' stays.
    if (p.import?.defaultSortOrder === 'captureTime') delete p.import.defaultSortOrder
  }),
  // the versions do not include the programs' locations, so the next start finds them again
  39: ({ thirdParty }) => {
    if (isRecord(thirdParty)) thirdParty.installedPhotoApplicationsAndVersions = {}
  },
}

/** Updates stored state to the current version. State from a later version stays as it is. */
export function migrate(stored: StoredState, version: number): StoredState {
  // The migrations change state in place, so they get a copy and the caller's object stays as it
  // was.
  const state = structuredClone(stored)
  // Object.entries lists whole-number keys in ascending order, so a migration can build on the
  // ones before it. State of version 38 runs only 39, version 99 runs none, and the gap between 12
  // and 16 needs no entries.
  for (const [number, change] of Object.entries(persistMigrations)) if (Number(number) > version) change(state)
  return state
}

export const isRecord = (value: unknown): value is StoredState =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Narrows a migration to `preferences.present` and skips it if that is not a record.
 * `persistMigrations` calls this while the module loads, so it must stay a hoisted function
 * declaration; a const down here would not be initialised yet.
 */
function preferences(change: Change) {
  return (state: StoredState) => {
    if (isRecord(state.preferences?.present)) change(state.preferences.present)
  }
}

/** Returns a migration for open projects, but not for running copies. */
function openProjects(change: Change) {
  return (state: StoredState) => {
    for (const entry of Object.values(state.projects?.openProjects ?? {}))
      if (isRecord(entry) && 'projectId' in entry) change(entry)
  }
}

/**
 * Returns the stored record itself, so callers can write straight into it. A missing value, a list
 * or a broken value such as 'x' is first replaced by an empty record.
 */
function group(record: StoredState, name: string): StoredState {
  if (!isRecord(record[name])) record[name] = {}
  return record[name]
}

function sortByCaptureTime(preferences: StoredState) {
  const settings = group(preferences, 'import')
  if (settings.defaultSortOrder !== 'filename') settings.defaultSortOrder = 'captureTime'
}

function renameCaptureTime(entry: StoredState) {
  if (entry.sortKey === 'captureTimestamp' || entry.sortKey === 'pseudoCaptureIndex') entry.sortKey = 'captureTime'
}

/** Whether a colour in the form "#RRGGBB" is dark. */
function isDark(colour: string): boolean {
  // '#1E1E1E' gives 30 for each channel and a weighted result of 30, which is dark; '#F0F0F0'
  // gives 240, which is light. Text without hex digits at these places gives NaN, which the
  // defaults of 0 do not replace, and it counts as light because NaN < 128 is false.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map(at => Number.parseInt(colour.slice(at, at + 2), 16))
  return (299 * red + 587 * green + 114 * blue) / 1000 < 128
}

/**
 * Each pair holds the key for next, then the key for previous. The scene keys serve faces too, so
 * setting 1 gives Down for the next image, Shift+Down to select it, and Right for the next scene
 * or face.
 */
const arrows = (image: readonly [string, string], scene: readonly [string, string]) => ({
  'next-image': image[0],
  'select-next-image': `Shift+${image[0]}`,
  'previous-image': image[1],
  'select-previous-image': `Shift+${image[1]}`,
  'next-selected-image': `OptionOrAlt+${image[0]}`,
  'previous-selected-image': `OptionOrAlt+${image[1]}`,
  'next-image-loop-in-scene': `CmdOrCtrl+${image[0]}`,
  'previous-image-loop-in-scene': `CmdOrCtrl+${image[1]}`,
  'next-scene': scene[0],
  'previous-scene': scene[1],
  'next-face': scene[0],
  'previous-face': scene[1],
})
const formerArrowKeys: StoredState = {
  0: arrows(['Right', 'Left'], ['Down', 'Up']),
  1: arrows(['Down', 'Up'], ['Right', 'Left']),
}

/**
 * Colours are matched by position, so `colors` needs five keys in this order. 'standard' gives
 * 'num1' for one star and 'num6' for red; 'photoMechanic' gives 'CtrlOrAlt+num1' and
 * 'VoidOrCtrl+num1'.
 */
const ratings = (stars: string, colors: readonly string[]) =>
  Object.fromEntries([
    ...[1, 2, 3, 4, 5].map(star => [`rate-${star}-star`, `${stars}num${star}`]),
    ...['red', 'yellow', 'green', 'blue', 'purple'].map((color, at) => [`rate-${color}`, colors[at]]),
  ])
const formerRatingKeys: StoredState = {
  standard: ratings('', ['num6', 'num7', 'num8', 'num9', 'P']),
  photoMechanic: ratings(
    'CtrlOrAlt+',
    [1, 2, 3, 4, 5].map(digit => `VoidOrCtrl+num${digit}`),
  ),
}
