import { createApi, fakeBaseQuery } from '@reduxjs/toolkit/query/react'
import type { RequestError } from './result.ts'

declare module '../../core/store.ts' {
  interface RootState {
    quorrinApi: ReturnType<typeof quorrinApi.reducer>
  }
}

/** Lists of the engine that many views read: asked for once, and kept for a day. Rooms add theirs (`injectEndpoints`). */
export const quorrinApi = createApi({
  reducerPath: 'quorrinApi',
  tagTypes: ['People', 'Profile', 'CatalogFolder', 'CatalogCollection', 'BuilderDryRun'],
  baseQuery: fakeBaseQuery<RequestError>(),
  keepUnusedDataFor: 86_400,
  refetchOnMountOrArgChange: true,
  endpoints: () => ({}),
})
