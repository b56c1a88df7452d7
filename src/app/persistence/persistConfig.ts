import type { z } from 'zod'
import { type IdMap, idMapOf } from '../../core/idMap.ts'
import { preferencesSchema } from '../../preferences/model/preferences.ts'
import { isRecord, persistMigrations, type StoredState } from './migrations.ts'

/**
 * Which part of the store outlives a restart, and in what shape. What grows with the number of images lies apart, and
 * of it only what changed is written.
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
      // in the form of versions that kept former preferences with the present ones
      store: present => ({ past: [], present, future: [] }),
      restore: stored => stored.present,
      schema: preferencesSchema,
      /** The first version had them all. What else is missing reads as `preferences/select.ts` says. */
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

  /** What lies apart, by project. */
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
      restore({ preEdit, projects }, maps) {
        const known = Object.entries(maps).filter(([id]) => id in projects.openProjects)
        const assetStylesByProject = { ...preEdit.assetStylesByProject, ...Object.fromEntries(known) }
        return { preEdit: { ...preEdit, assetStylesByProject } }
      },
    },
  } as Record<string, Branch>,
}

export interface PersistedSlice {
  without?: readonly string[]
  /** Lists and maps that hold nothing but records. */
  recordsIn?: readonly string[]
  store?: (slice: StoredState) => StoredState
  restore?: (stored: StoredState) => unknown
  /** Values that it does not know give way to the initial ones: a later version may have stored them. */
  schema?: z.ZodType
  /** Fields that take their initial value when the stored slice lacks them; all of them when absent. */
  always?: readonly string[]
}
export interface Branch {
  read(state: StoredState): Record<string, IdMap<unknown>>
  /** The slices that hold the branch, with these maps in place of theirs. */
  restore(state: StoredState, maps: Record<string, IdMap<unknown>>): StoredState
}

/** Earlier versions kept these two branches with the rest, as a list and as one flat map. */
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
