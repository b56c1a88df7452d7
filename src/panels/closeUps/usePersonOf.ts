import { useSelector } from 'react-redux'
import { selectFacePersonMap } from '../../assessments/people.ts'
import {
  personDisplayName,
  selectIsPeopleFeatureVisible,
  selectKeySubjectHighlightVisible,
  selectMainPeople,
  selectPeopleSorted,
} from '../../assessments/select/people.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

export interface NamedPerson {
  id: string
  name: string
  projectId: string
}

/** Returns the person a face belongs to, if the engine has recognised them in several photographs. */
export function usePersonOf(faceId: string): { person?: NamedPerson; isKeyPerson: boolean } {
  const { t } = useTranslation()
  const projectId = useSelector(selectActiveProjectId)
  const personId = useSelector((state: RootState) => selectFacePersonMap(state).get(faceId))
  const listed = useSelector((state: RootState) =>
    personId === undefined ? undefined : selectPeopleSorted(state).find(({ id }) => id === personId),
  )
  const isOffered = useSelector((state: RootState) => selectIsPeopleFeatureVisible(state, projectId))
  const isKeyPerson = useSelector(
    (state: RootState) =>
      !!projectId &&
      personId !== undefined &&
      selectIsFlagEnabled(state, 'keySubjectHighlight') &&
      selectKeySubjectHighlightVisible(state, projectId) &&
      selectMainPeople(state).has(personId),
  )
  const person = projectId && listed && (isOffered || isKeyPerson)
  return { person: person ? { id: listed.id, name: personDisplayName(listed, t), projectId } : undefined, isKeyPerson }
}
