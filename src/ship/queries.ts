import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'

/** Requests about the catalogs of Lightroom Classic. */
export const shipQueries = quorrinApi.injectEndpoints({
  endpoints: build => ({
    /** Returns the catalog that was used last first. */
    getLightroomClassicRecentCatalogs: build.query<string[], void>({
      async queryFn() {
        const { data, error } = await request('getRecentCatalogs', {})
        return error ? { error } : { data: data.recent_catalogs ?? [] }
      },
    }),
  }),
})
