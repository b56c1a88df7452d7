import type { z } from 'zod'
import { type IdMap, idMapOf } from '../../core/idMap.ts'
import { preferencesSchema } from '../../preferences/model/preferences.ts'
import { isRecord, persistMigrations, type StoredState } from './migrations.ts'

/**
 * Defines which parts of the store are saved, and in what form. Data that grows with the number of images is stored
 * separately, and only its changes are written.
 */
export const persistConfig = {
  key: 'root',
  version: Math.max(...Object.keys(persistMigrations).map(Number)),
  slices: {
    projects: {
      without: [
        'activeProjectId',
        'progress',
        'projects',
        'incompleteIngestions',
        'backupsInProgress',
        'ingestStartingSince',
        'isFocusScoreFilterMenuOpen',
        'isFirstPassPlusFilterMenuOpen',
        'isPersonFilterMenuOpen',
        'isFetching',
        'isDeleting',
        'error',
      ],
      store: state => ({
        ...state,
        projectsUI: mapValues(state.projectsUI, ({ imageIdsViewed: _, ...others }) => others),
      }),
      recordsIn: ['openProjects', 'projectsUI'],
    },
    user: { without: ['isFetching', 'error'] },
    thirdParty: {},
    preferences: {
      // keeps the format of versions that also stored previous preferences
      store: present => ({ past: [], present, future: [] }),
      restore: stored => stored.present,
      schema: preferencesSchema,
      /**
       * The first version had all of these. For other missing fields, the defaults in `preferences/select.ts` apply.
       */
      always: [
        'assessments',
        'ratings',
        'toasts',
        'archive',
        'filmstrip',
        'canvas',
        'keyboardShortcuts',
        'grid',
        'import',
        'visibleSortOptions',
      ],
    },
    firstPassPlusDebugPreferences: {},
    zudav2OvivDebug: {},
    profiles: {
      without: [
        'createProfileOnboardingVideoLastSeenChapter',
        'ascOnboardingVideoLastSeenChapter',
        'shouldShowNewUserEditOptOutVideo',
        'shouldShowExperiencedUserEditOptOutVideo',
        'editOptOutVideoArmedProjectPath',
      ],
      recordsIn: ['completedEdits'],
    },
    tabBar: {
      store: state => ({ tabs: state.tabs.filter((tab: StoredState) => tab.type !== 'draft') }),
      recordsIn: ['tabs'],
    },
    conditionalModals: { recordsIn: ['shownModals'] },
    ship: { recordsIn: ['shipHistory'] },
    onboarding: { without: ['steps'] },
    onboardingChecklist: { without: ['videoOpen'] },
    preEdit: {
      without: ['hoveredStyleId', 'toggleReturnStyleIdByProject', 'assetStylesByProject'],
    },
  } as Record<string, PersistedSlice>,

  /** The parts that are stored separately, for each project. */
  branches: {
    viewedImages: {
      read: state => mapValues(state.projects.projectsUI, ui => ui.imageIdsViewed ?? {}),
      restore({ projects }, maps) {
        const withViewed = (ui: StoredState, id: string) => (maps[id] ? { ...ui, imageIdsViewed: maps[id] } : ui)
        return { projects: { ...projects, projectsUI: mapValues(projects.projectsUI, withViewed) } }
      },
    },
    assetStyles: {
      read: state => state.preEdit.assetStylesByProject,
      restore({ preEdit }, maps) {
        // The engine tells the presets of the others. A shoot that was created for copies may not have been opened yet.
        const known = Object.entries(maps).filter(([id]) => id in preEdit.appliedPresetIdsByProject)
        const assetStylesByProject = { ...preEdit.assetStylesByProject, ...Object.fromEntries(known) }
        return { preEdit: { ...preEdit, assetStylesByProject } }
      },
    },
  } as Record<string, Branch>,
}

interface PersistedSlice {
  without?: readonly string[]
  /** Lists and maps that contain only records. */
  recordsIn?: readonly string[]
  store?: (slice: StoredState) => StoredState
  restore?: (stored: StoredState) => unknown
  /** Checks the stored values. Unknown ones, perhaps from a later version, are replaced by the initial values. */
  schema?: z.ZodType
  /** The fields that get their initial value if they are missing from the stored slice. Defaults to all fields. */
  always?: readonly string[]
}
interface Branch {
  read(state: StoredState): Record<string, IdMap<unknown>>
  /** Returns the slices that contain this branch, with the restored maps in them. */
  restore(state: StoredState, maps: Record<string, IdMap<unknown>>): StoredState
}

/** Converts two branches that earlier versions stored with the rest, as a list and as a flat map. */
export function adoptFormerBranches({ projects, preEdit }: StoredState): void {
  for (const ui of Object.values(projects?.projectsUI ?? {}))
    if (isRecord(ui) && Array.isArray(ui.imageIdsViewed))
      ui.imageIdsViewed = idMapOf(ui.imageIdsViewed.map((id: unknown) => [String(id), true]))
  for (const [projectId, styles] of Object.entries(preEdit?.assetStylesByProject ?? {}))
    preEdit.assetStylesByProject[projectId] = idMapOf(Object.entries(isRecord(styles) ? styles : {}))
}

function mapValues<Value>(map: StoredState, change: (value: StoredState, key: string) => Value): Record<string, Value> {
  return Object.fromEntries(Object.entries(map).map(([key, value]) => [key, change(value, key)]))
}
