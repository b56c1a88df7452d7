/*
 * Works out which scenes people appear in, how they are listed and whether the people feature is
 * shown. Persons by image and scene ids by image are joined into scenes per person, and that one
 * result feeds both the sorted list and the set of main people. The memoized steps return the same
 * object while their inputs are unchanged. Visibility builds on the filter state, which weighs the
 * scan of the project against what the engine can do now.
 */
import { selectCapabilityAvailable } from '../../clients/capabilities/state.ts'
import { memoize } from '../../core/memoize.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { type SceneIds, selectSceneIdByImageId } from '../../images/select.ts'
import { selectCapabilitiesAtScanTime, selectProjectShootType, selectProjectUi } from '../../projects/select.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'
import { keyPeople, type ListedPerson, listPeople, scenesByPerson } from '../model/peopleOrder.ts'
import { selectImagePersonMap, selectPeople } from '../people.ts'
import { selectShootTypeFeatures } from './highlights.ts'

/**
 * The lookup function is created inside, because a new function passed as an argument would differ
 * at each call and defeat the memoization.
 */
const scenes = memoize((persons: ReadonlyMap<string, readonly string[]>, sceneIds: SceneIds) =>
  scenesByPerson(persons, id => sceneIds.get(id)),
)
export const selectSceneIdsByPerson = (state: RootState) =>
  scenes(selectImagePersonMap(state), selectSceneIdByImageId(state))

const listed = memoize(listPeople)
/** Returns the people in the order and with the numbers that every list uses. */
export const selectPeopleSorted = (state: RootState): readonly ListedPerson[] =>
  listed(selectPeople(state), selectSceneIdsByPerson(state))

const main = memoize(keyPeople)
export const selectMainPeople = (state: RootState): ReadonlySet<string> => main(selectSceneIdsByPerson(state))

/**
 * An empty name also gives way to the numbered label, which `??` would not do.
 */
export const personDisplayName = ({ displayName, personNumber }: ListedPerson, t: Translate): string =>
  displayName || t({ id: 'people.personNumber', values: { number: personNumber } })

/** Whether close-ups mark the key people: the project's own setting, or else the default for its type of shoot. */
export const selectKeySubjectHighlightVisible = (state: RootState, projectId: string): boolean =>
  selectProjectUi(state, projectId)?.keySubjectHighlightVisible ??
  selectShootTypeFeatures(state, selectProjectShootType(state, projectId))?.keySubjectHighlightInCloseUpsPanel ??
  false

/** Returns "needs_refresh" if the engine can find people, but did not when it scanned this project. */
export function selectPeopleFilterState(
  state: RootState,
  projectId: string | null,
): 'hidden' | 'normal' | 'needs_refresh' {
  if (!projectId) return 'hidden'
  const wasScanned = selectCapabilitiesAtScanTime(state, projectId)?.includes('people_filter')
  // People already found count as much as the recorded capability, so a project that has them is
  // not asked to refresh.
  if (wasScanned || selectPeople(state).length) return 'normal'
  return selectCapabilityAvailable(state, 'people_filter') ? 'needs_refresh' : 'hidden'
}

/**
 * "needs_refresh" counts as visible too, so that the refresh can be offered.
 */
export const selectIsPeopleFeatureVisible = (state: RootState, projectId: string | null): boolean =>
  selectIsFlagEnabled(state, 'faceEmbeddingV2') && selectPeopleFilterState(state, projectId) !== 'hidden'
