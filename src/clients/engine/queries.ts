import { createApi, fakeBaseQuery } from '@reduxjs/toolkit/query/react'
import type { RequestError } from './result.ts'

declare module '../../core/store.ts' {
  interface RootState {
    quorrinApi: ReturnType<typeof quorrinApi.reducer>
  }
}

/**
 * Lists from the engine that many views read. They are requested once and kept for a day. Rooms add their own with
 * `injectEndpoints`.
 */
export const quorrinApi = createApi({
  reducerPath: 'quorrinApi',
  tagTypes: ['People', 'Profile', 'CatalogFolder', 'CatalogCollection', 'BuilderDryRun'],
  baseQuery: fakeBaseQuery<RequestError>(),
  keepUnusedDataFor: 86_400,
  refetchOnMountOrArgChange: true,
  endpoints: () => ({}),
})
