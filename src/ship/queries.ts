import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'

/** What the catalogs of Lightroom Classic say about what is shipped to them. */
export const shipQueries = quorrinApi.injectEndpoints({
  endpoints: build => ({
    /** The one that was used last comes first. */
    getLightroomClassicRecentCatalogs: build.query<string[], void>({
      async queryFn() {
        const { data, error } = await request('getRecentCatalogs', {})
        return error ? { error } : { data: data.recent_catalogs ?? [] }
      },
    }),
  }),
})
