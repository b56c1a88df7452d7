import type { EngineStyle } from '../../platform/engine/contract.ts'
import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'
import { selectActiveAccountId } from '../clients/signIn/select.ts'
import type { RootState } from '../core/store.ts'

/** A trained look: the photographer's own, the maker's, or an artist's. */
export interface Profile {
  id: string
  name: string
  presetType: EngineStyle['preset_type']
  modelId?: string
}

export const styleQueries = quorrinApi.injectEndpoints({
  endpoints: build => ({
    getProfiles: build.query<Profile[], void>({
      /** A list that was read once stays while the engine or the account is away. */
      async queryFn(_, { getState }) {
        const state = getState() as RootState
        const { data, error } = selectActiveAccountId(state)
          ? await request('listStyles', { query: { download_models: true } })
          : noAccount
        if (data) return { data: data.map(normalizeProfile) }
        const known = selectCachedProfiles(state)
        return known.length ? { data: [...known] } : { error }
      },
    }),
  }),
})
const noAccount = { data: undefined, error: { status: 400, data: 'No account id' } }

const none: readonly Profile[] = []
const selectProfilesQuery = styleQueries.endpoints.getProfiles.select()
/** Empty until the list has been read. */
export const selectCachedProfiles = (state: RootState): readonly Profile[] => selectProfilesQuery(state).data ?? none
export const selectProfileById = (state: RootState, id: string | undefined): Profile | undefined =>
  selectCachedProfiles(state).find(profile => profile.id === id)

function normalizeProfile({ id, name, preset_type, model_id }: EngineStyle): Profile {
  return { id, name, presetType: preset_type || 'colour', modelId: model_id ?? undefined }
}
