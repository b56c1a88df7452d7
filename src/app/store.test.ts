/*
 * Fills several slices, signs out and compares the whole state with a fresh one plus the few
 * values that survive. Comparing everything means that a slice which newly survives or gets lost
 * makes the test fail.
 */
import { expect, test } from 'vitest'
import { markQuorrinReady } from '../clients/engine/ready.ts'
import { requestLogout } from '../core/actions.ts'
import { preferencesActions, systemThemeChanged } from '../preferences/state.ts'
import { projectScanStarted, setProjectView } from '../projects/state.ts'
import { updateCustomEditingProgramPath, updateInstalledPhotoApplications } from '../ship/state.ts'
import { configureAppStore } from './store.ts'

const editor = { id: 'editor', path: '/programs/editor', fileName: 'editor', version: '14' }

test('signing out keeps only the theme and the data about the machine', () => {
  const { dispatch, getState } = configureAppStore()
  // Taken before any other dispatch, so it holds the initial value of every slice.
  const fresh = getState()
  dispatch(markQuorrinReady())
  dispatch(systemThemeChanged('dark'))
  dispatch(updateInstalledPhotoApplications({ installedPhotoApplicationsAndVersions: { editor } }))
  // This path is expected to be gone after signing out, while the installed editor stays.
  dispatch(updateCustomEditingProgramPath({ editingProgram: 'other', customEditingProgramPath: '/home/ann' }))
  dispatch(preferencesActions.setTheme('dark'))
  // Expected to return to its default, unlike the theme set just before.
  dispatch(preferencesActions.toggleClearOnReRate())
  const available = ['scene_ranking']
  dispatch(projectScanStarted({ projectId: 'p', available, scanStartedAt: 1, isRescan: false }))
  dispatch(setProjectView({ projectId: 'p', view: 'scenes' }))
  dispatch(requestLogout())
  const expected = {
    ...fresh,
    preload: { quorrinReady: true },
    systemTheme: 'dark',
    thirdParty: { customEditingProgramPaths: {}, installedPhotoApplicationsAndVersions: { editor } },
    projects: { ...fresh.projects, projectsUI: { p: { capabilitiesAvailableAtScanTime: available } } },
    preferences: { ...fresh.preferences, theme: 'dark' },
  }
  expect(getState()).toEqual(expected)
  // Signing out twice must give the same result as once.
  dispatch(requestLogout())
  expect(getState()).toEqual(expected)
})
