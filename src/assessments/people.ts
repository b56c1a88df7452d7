import { createAction } from '@reduxjs/toolkit'
import { projectActivated } from '../core/actions.ts'
import { plainReducer } from '../core/plainReducer.ts'
import { remember } from '../core/remember.ts'
import type { RootState } from '../core/store.ts'
import { facePersonMap, imagePersonMap, type PeopleData, type Person } from './model/people.ts'

/** The people of the open project, once the engine has answered; a failed request leaves the former answer. */
export interface PeopleState {
  projectId: string | null
  data: PeopleData | null
}
const initialState: PeopleState = { projectId: null, data: null }

/** Where a person was renamed, for the analytics of the faces' menu in the close-ups. */
export const personRenameSource = 'close_ups_face_menu'

export const peopleLoaded = createAction<{ projectId: string; data: PeopleData }>('people/loaded')
export const personNamed = createAction<{ projectId: string; personId: string; name: string | null }>('people/named')

export const peopleReducer = plainReducer(initialState, on => [
  on(projectActivated, (state, { id }) => (id === state.projectId ? state : { projectId: id, data: null })),
  on(peopleLoaded, (state, { projectId, data }) => (projectId === state.projectId ? { projectId, data } : state)),
  on(personNamed, (state, { projectId, personId, name }) => {
    if (projectId !== state.projectId || !state.data) return state
    const persons = state.data.persons.map(person => (person.id === personId ? { ...person, name } : person))
    return { projectId, data: { ...state.data, persons } }
  }),
])

const nobody: readonly Person[] = []
const noFaces: PeopleData['facesByPersonId'] = {}
const imagePersons = remember(imagePersonMap)
const facePersons = remember(facePersonMap)
const unnamed = remember(
  (persons: readonly Person[]) => new Map(persons.filter(({ name }) => name === null).map(({ id }) => [id, true])),
)

export const selectPeopleData = (state: RootState) => state.people.data
export const selectPeople = (state: RootState) => state.people.data?.persons ?? nobody
/** Image id to the persons seen on it. */
export const selectImagePersonMap = (state: RootState): ReadonlyMap<string, readonly string[]> =>
  imagePersons(state.people.data?.facesByPersonId ?? noFaces)
export const selectFacePersonMap = (state: RootState): ReadonlyMap<string, string> =>
  facePersons(state.people.data?.facesByPersonId ?? noFaces)
export const selectUnnamedPersonFlags = (state: RootState): ReadonlyMap<string, boolean> => unnamed(selectPeople(state))
