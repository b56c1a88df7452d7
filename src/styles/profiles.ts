import { DEFAULT_STYLE_NAMES, type EngineStyle } from '../../platform/engine/contract.ts'
import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'
import type { RequestError } from '../clients/engine/result.ts'
import { selectActiveAccountId } from '../clients/signIn/select.ts'
import type { AppDispatch, RootState } from '../core/store.ts'
import { normalizeProfile, type Profile } from './model/profile.ts'
import { isPersonal, progressOf } from './model/status.ts'
import { preEditActions } from './state.ts'
import { profileSubmissions, profileSubmissionTimes } from './submissions.ts'

export type { Profile }

/** The cached list already shows a change that the engine may not report yet, so its next answer is ignored. */
let awaitsSecondAnswer = false

export const styleQueries = quorrinApi.injectEndpoints({
  endpoints: build => ({
    getProfiles: build.query<Profile[], void>({
      queryFn: (_, { dispatch, getState }) => readProfiles(dispatch, getState as () => RootState),
      providesTags: (profiles = []) => ['Profile', ...profiles.map(({ id }) => ({ type: 'Profile' as const, id }))],
    }),

    createProfile: build.mutation<Profile, { name: string }>({
      async queryFn({ name }, { dispatch }) {
        const { data, error } = await request('createStyle', { query: { name } })
        if (error) return { error }
        const profile = readProfile(data)
        changeList(dispatch as AppDispatch, profiles => [...profiles, profile])
        awaitsSecondAnswer = true
        return { data: profile }
      },
      invalidatesTags: (_, error) => (error ? [] : ['Profile']),
    }),

    updateProfile: build.mutation<null, { id: string; name?: string; locked?: boolean }>({
      async queryFn(change) {
        const { error } = await request('updateStyle', { body: { ...change, style_id: change.id } })
        return error ? { error } : { data: null }
      },
      async onQueryStarted({ locked: _, ...change }, { dispatch, queryFulfilled }) {
        const shown = changeProfile(dispatch, change.id, change)
        await queryFulfilled.catch(shown.undo)
      },
      invalidatesTags: (_, __, { id }) => [{ type: 'Profile', id }],
    }),

    /** Fails when the engine refuses to delete one of them. That one is listed again. */
    deleteProfiles: build.mutation<null, readonly string[]>({
      async queryFn(ids, { dispatch }) {
        const answers = await Promise.all(ids.map(id => request('deleteStyle', { query: { style_id: id } })))
        const refused = answers.find(({ error }) => error)
        dispatch(preEditActions.stylesDeleted(ids.filter((_, at) => !answers[at]!.error)))
        awaitsSecondAnswer = !refused
        return refused?.error ? { error: refused.error } : { data: null }
      },
      async onQueryStarted(ids, { dispatch, queryFulfilled }) {
        const shown = changeList(dispatch, profiles => profiles.filter(({ id }) => !ids.includes(id)))
        await queryFulfilled.catch(shown.undo)
      },
      invalidatesTags: ['Profile'],
    }),
  }),
})

/** Once read, the list stays while the engine or the account is away. */
async function readProfiles(
  dispatch: AppDispatch,
  getState: () => RootState,
): Promise<{ data: Profile[] } | { error: RequestError }> {
  const { data, error } = selectActiveAccountId(getState())
    ? await request('listStyles', { query: { download_models: true } })
    : noAccount
  const known = [...selectCachedProfiles(getState())]
  if (!data) return known.length ? { data: known } : { error }
  if (!awaitsSecondAnswer) return { data: assignBuiltInSortPriority(data).map(readProfile) }
  awaitsSecondAnswer = false
  dispatch(quorrinApi.util.invalidateTags(['Profile']))
  return { data: known }
}
const noAccount = { data: undefined, error: { status: 400, data: 'No account id' } }

const changeList = (dispatch: AppDispatch, change: (profiles: Profile[]) => Profile[]) =>
  dispatch(styleQueries.util.updateQueryData('getProfiles', undefined, change))

/** Changes the cached profile until the engine reports otherwise or the change is undone. */
export const changeProfile = (dispatch: AppDispatch, id: string, change: Partial<Profile>) =>
  changeList(dispatch, profiles => profiles.map(profile => (profile.id === id ? { ...profile, ...change } : profile)))

const none: readonly Profile[] = []
const selectProfilesQuery = styleQueries.endpoints.getProfiles.select()
/** Returns an empty list until the profiles have been read. */
export const selectCachedProfiles = (state: RootState): readonly Profile[] => selectProfilesQuery(state).data ?? none
export const selectHaveProfilesLoaded = (state: RootState): boolean => selectProfilesQuery(state).isSuccess
export const selectProfileById = (state: RootState, id: string | undefined): Profile | undefined =>
  selectCachedProfiles(state).find(profile => profile.id === id)

/** Newer styles of others are listed higher. The default one for everybody comes first. */
function assignBuiltInSortPriority(styles: readonly EngineStyle[]): (EngineStyle & { sortPriority?: number })[] {
  const isDefault = ({ name }: EngineStyle) => name === DEFAULT_STYLE_NAMES.colour
  const ordered = styles
    .filter(style => !isPersonal(style))
    .sort((a, b) => Number(isDefault(a)) - Number(isDefault(b)) || a.created_at.localeCompare(b.created_at))
  const positions = new Map(ordered.map(({ id }, position) => [id, position]))
  return styles.map(style => ({ ...style, sortPriority: positions.get(style.id) }))
}

/** The engine's list gives each style's status. Submissions from this machine are remembered until training ends. */
function readProfile(style: EngineStyle & { sortPriority?: number }): Profile {
  if (!isPersonal(style)) return normalizeProfile(style, 'complete')
  const { [style.id]: sent, ...others } = profileSubmissions.get()
  const { status, submission } = progressOf(style, sent, { sentAt: profileSubmissionTimes.get()[style.id] })
  if (submission !== sent) profileSubmissions.set(submission ? { ...others, [style.id]: submission } : others)
  return normalizeProfile(style, status)
}
