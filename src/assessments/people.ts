import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'
import { offlineResult, type RequestError } from '../clients/engine/result.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import {
  facePersonMap,
  imagePersonMap,
  type PeopleData,
  type Person,
  type PersonFace,
  personOfFace,
  splitForRequests,
  toPerson,
  toPersonFace,
} from './model/people.ts'

/** The place where a person was renamed, for usage events from the face menu in the close-ups. */
export const personRenameSource = 'close_ups_face_menu'

/** Requests for the people of a project and the photographs in which they appear. */
export const peopleQueries = quorrinApi.injectEndpoints({
  endpoints: build => ({
    getPeople: build.query<PeopleData, string>({
      queryFn: readPeople,
      providesTags: (_, __, projectId) => [{ type: 'People', id: projectId }],
      structuralSharing: false, // a large shoot has 100,000 faces
    }),
    renamePerson: build.mutation<null, { projectId: string; personId: string; name: string }>({
      async queryFn({ projectId, personId, name }) {
        const data = { type: 'person' as const, id: personId, attributes: { name: name.trim() } }
        const params = { project: projectId, person: personId }
        const { error } = await request('renamePerson', { params, body: { data } })
        return error ? { error } : { data: null }
      },
      async onQueryStarted({ projectId, personId, name }, { dispatch, queryFulfilled }) {
        const shown = dispatch(
          peopleQueries.util.updateQueryData('getPeople', projectId, ({ persons }) => {
            const person = persons.find(({ id }) => id === personId)
            if (person) person.name = name.trim()
          }),
        )
        await queryFulfilled.catch(shown.undo)
      },
    }),
  }),
})

const AT_ONCE = 2 // leaves room for other requests to the engine

/** Reads people and their faces. If the engine does not answer, the people already known stay. */
async function readPeople(project: string): Promise<{ data: PeopleData } | { error: RequestError }> {
  const { data, error } = await request('listPeople', { params: { project } })
  if (error) return { error }
  const persons = data.data.map(toPerson)
  const facesByPersonId: Record<string, PersonFace[]> = Object.fromEntries(persons.map(({ id }) => [id, []]))
  let lost: RequestError | undefined
  const readFaces = async (portion: readonly Person[]): Promise<void> => {
    const person = portion.map(({ id }) => id).join()
    const { data, error } = await request('listPersonFaces', { params: { project, person } })
    // a partial answer would hide photographs from a filter by person
    if (error?.data === offlineResult.error.data) lost = error
    else if (error && portion.length > 1) for (const one of portion) await readFaces([one]) // one person may be the cause
    for (const face of data?.data ?? []) facesByPersonId[personOfFace(face) ?? person]?.push(toPersonFace(face))
  }
  const waiting = splitForRequests(persons)
  const readNext = async () => {
    for (let portion = waiting.shift(); portion && !lost; portion = waiting.shift()) await readFaces(portion)
  }
  await Promise.all(Array.from({ length: AT_ONCE }, readNext))
  if (lost) return { error: lost }
  // The store accepts frozen data as it is. Otherwise it would check a hundred thousand faces between two key presses.
  return { data: { persons, facesByPersonId: Object.freeze(facesByPersonId) } }
}

const nobody: readonly Person[] = []
const noFaces: PeopleData['facesByPersonId'] = {}
const imagePersons = memoize(imagePersonMap)
const facePersons = memoize(facePersonMap)
const unnamed = memoize(
  (persons: readonly Person[]) => new Map(persons.filter(({ name }) => name === null).map(({ id }) => [id, true])),
)

const selectQuery = memoize((projectId: string) => peopleQueries.endpoints.getPeople.select(projectId))
/** Returns the people of the open project, or undefined until the engine has answered. */
export const selectPeopleData = (state: RootState): PeopleData | undefined =>
  selectQuery(state.images.projectId ?? '')(state).data
export const selectPeople = (state: RootState) => selectPeopleData(state)?.persons ?? nobody
/** Returns the people in each image, keyed by image id. */
export const selectImagePersonMap = (state: RootState): ReadonlyMap<string, readonly string[]> =>
  imagePersons(selectPeopleData(state)?.facesByPersonId ?? noFaces)
export const selectFacePersonMap = (state: RootState): ReadonlyMap<string, string> =>
  facePersons(selectPeopleData(state)?.facesByPersonId ?? noFaces)
export const selectUnnamedPersonFlags = (state: RootState): ReadonlyMap<string, boolean> => unnamed(selectPeople(state))
