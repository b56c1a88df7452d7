/*
 * Adds the endpoints for catalog contents and style training to the shared `quorrinApi`. Most of
 * them follow one path: the arguments become an engine body in snake case, `request` sends it, and
 * `mapAnswer` either hands on the error or reshapes the data for the screens. The dry run and the
 * real training build their body with the same function, so the images counted are chosen by the
 * same rules as the images trained on. The small converters at the end translate in both
 * directions between the engine's names and those used here.
 */
import type { CatalogCollection, CatalogFolder, Training } from '../../platform/engine/contract.ts'
import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'
import type { RequestResult } from '../clients/engine/result.ts'
import { changeProfile } from '../styles/profiles.ts'
import { type CatalogFilters, lightroomFiltersFromEngine, lightroomFiltersToEngine } from './model/catalogFilters.ts'

interface CatalogsQuestion {
  profileId: string
  catalogPaths: readonly string[]
  filters?: CatalogFilters
}
/** The images that a style learns from. */
export interface TrainProfileArgs {
  profileId: string
  filters?: CatalogFilters
  catalogs: readonly { catalogPath: string; folderIds?: (string | number)[]; collectionIds?: (string | number)[] }[]
  coverCatalogPath?: string
  coverItemId?: string | number
  coverItemType?: 'folder' | 'collection'
}

/**
 * In seconds, the unit of `keepUnusedDataFor`: a cached answer is dropped one minute after its
 * last subscriber has gone.
 */
const SHORT_S = 60

/** Requests about the contents of catalogs and the training of styles. */
export const trainingQueries = quorrinApi.injectEndpoints({
  endpoints: build => ({
    getLightroomCatalogsFolders: build.query<Record<string, ReturnType<typeof toFolder>[]>, CatalogsQuestion>({
      // `queryFn` must return an object with either `data` or `error`, which is the shape that
      // `mapAnswer` produces.
      queryFn: async question =>
        mapAnswer(await request('listCatalogFolders', { body: ofCatalogs(question) }), found =>
          mapLists(found, toFolder),
        ),
      keepUnusedDataFor: SHORT_S,
      // One tag per catalog path, so invalidating a single path refetches just the questions that
      // include that catalog.
      providesTags: (_, __, { catalogPaths }) => catalogPaths.map(id => ({ type: 'CatalogFolder', id })),
    }),
    getLightroomCatalogsCollections: build.query<Record<string, ReturnType<typeof toCollection>[]>, CatalogsQuestion>({
      queryFn: async question =>
        mapAnswer(await request('listCatalogCollections', { body: ofCatalogs(question) }), found =>
          mapLists(found, toCollection),
        ),
      keepUnusedDataFor: SHORT_S,
      providesTags: (_, __, { catalogPaths }) => catalogPaths.map(id => ({ type: 'CatalogCollection', id })),
    }),

    getTrainingDataCatalogs: build.query<ReturnType<typeof toSelection>[], { profileId: string }>({
      queryFn: async ({ profileId }) =>
        mapAnswer(await request('listTrainingCatalogs', { query: { style_id: profileId } }), found =>
          found.map(toSelection),
        ),
    }),
    trainProfileDryRun: build.query<{ catalogPath: string; toTrainCount: number }[], TrainProfileArgs>({
      queryFn: async order =>
        mapAnswer(await request('countTrainingImages', { body: buildTrainProfileRequest(order) }), ({ lrcats }) =>
          lrcats.map(({ lrcat_path, image_count }) => ({ catalogPath: lrcat_path, toTrainCount: image_count })),
        ),
      keepUnusedDataFor: SHORT_S,
      providesTags: ['BuilderDryRun'],
    }),
    /** `isModification` is for styles that have been trained before. */
    trainProfile: build.mutation<null, TrainProfileArgs & { isModification?: boolean }>({
      queryFn: async order =>
        mapAnswer(await request('trainStyle', { body: buildTrainProfileRequest(order) }), () => null),
      // Shows the new status before the engine has answered, so the list reacts at once.
      async onQueryStarted({ profileId, isModification }, { dispatch, queryFulfilled }) {
        const shown = changeProfile(dispatch, profileId, { status: isModification ? 'resubmitted' : 'submitted' })
        // `queryFulfilled` rejects when the order fails. Catching it takes the early status back
        // and also keeps the rejection from going unhandled. After a success the status stays as
        // set.
        await queryFulfilled.catch(shown.undo)
      },
    }),
    downloadProfileModel: build.mutation<null, { profileId: string; forceDownload?: boolean }>({
      queryFn: async ({ profileId, forceDownload }) =>
        mapAnswer(await request('downloadStyleModel', { query: { style_id: profileId, forceDownload } }), () => null),
    }),
    getOrvelleImageIds: build.query<Record<string, unknown>, object>({
      // The body goes out and the ids come back unchanged, so callers work with the engine's own
      // names here.
      queryFn: async body => mapAnswer(await request('listImageIds', { body }), ids => ids),
      keepUnusedDataFor: SHORT_S,
    }),
    /** This query triggers an action: each read submits the corrections. */
    processProfileCorrections: build.query<null, void>({
      queryFn: async () => mapAnswer(await request('submitCorrections', {}), () => null),
    }),
    resumeStyleUploads: build.query<null, void>({
      queryFn: async () => mapAnswer(await request('resumeUploads', {}), () => null),
    }),
  }),
})

export function buildTrainProfileRequest(order: TrainProfileArgs): Training {
  // The cover is sent only when its catalog, item and type are all given. The item is compared
  // with undefined because an id of 0 is a value too, and a plain truth test would drop it.
  // Spreading the falsy result of a failed condition adds no field.
  const { profileId, catalogs, coverCatalogPath: lrcat, coverItemId: item_id, coverItemType } = order
  // Converted once, and the same filters then apply to every catalog of the order.
  const filters = lightroomFiltersToEngine(order.filters)
  return {
    style_id: profileId,
    lrcats: catalogs.map(({ catalogPath, folderIds, collectionIds }) => ({
      lrcat_path: catalogPath,
      folder_ids: folderIds,
      collection_ids: collectionIds,
      filters,
    })),
    ...(lrcat &&
      item_id !== undefined &&
      coverItemType && {
        style_cover: { lrcat, item_type: coverItemType === 'folder' ? 'Folder' : 'Collection', item_id },
      }),
  }
}

/**
 * The helpers from here on are constants declared below the endpoints that use them. That works
 * because a `queryFn` runs only after the module has loaded.
 */
const ofCatalogs = ({ catalogPaths, filters, profileId }: CatalogsQuestion) => ({
  lrcat_paths: [...catalogPaths],
  filters: lightroomFiltersToEngine(filters),
  style_id: profileId,
})

/**
 * Takes the path off first, so that what remains has the fields that folders and collections share
 * and `toPart` can convert both.
 */
const toFolder = ({ absolute_path, ...folder }: CatalogFolder) => ({ ...toPart(folder), absolutePath: absolute_path })
const toCollection = ({ name, ...collection }: CatalogCollection) => ({ ...toPart(collection), name })

/**
 * Core Foundation counts seconds from the start of 2001 in UTC. The 31 years before it have 11,323
 * days of 86,400 seconds each.
 */
const SECONDS_FROM_1970_TO_2001 = 978_307_200
/**
 * A time of 86,400 becomes (86,400 + 978,307,200) * 1000 = 978,393,600,000, which is 2 January
 * 2001. A missing or zero time gives null.
 */
const toPart = (part: Omit<CatalogCollection, 'name'>) => ({
  id: part.id,
  exists: part.exists,
  filteredImageCount: part.number_of_filtered_images,
  /** In milliseconds since 1970. */
  lastEditedAt: part.last_edit_cf_absolute_time
    ? (part.last_edit_cf_absolute_time + SECONDS_FROM_1970_TO_2001) * 1000
    : null,
})

/**
 * Reverses what `buildTrainProfileRequest` does to a catalog entry, and adds the image count.
 */
const toSelection = (catalog: Training['lrcats'][number] & { image_count: number }) => ({
  lrcatPath: catalog.lrcat_path,
  folderIds: catalog.folder_ids,
  collectionIds: catalog.collection_ids,
  filters: lightroomFiltersFromEngine(catalog.filters),
  imageCount: catalog.image_count,
})

/**
 * Keeps the keys and changes only the entries, so a catalog with an empty list still appears in
 * the result.
 */
const mapLists = <From, To>(lists: Record<string, From[]>, change: (entry: From) => To): Record<string, To[]> =>
  Object.fromEntries(Object.entries(lists).map(([path, list]) => [path, list.map(change)]))

/**
 * `take` does not run on failure, so converters can rely on having data. The cast is needed
 * because the types do not tie a missing error to present data.
 */
const mapAnswer = <Data, Taken>({ data, error }: RequestResult<Data>, take: (data: Data) => Taken) =>
  error ? { error } : { data: take(data as Data) }
