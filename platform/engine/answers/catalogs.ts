/*
 * Connects requests about Lightroom catalogs with the engine's `catalogs`, checking the paths and
 * lists they name on the way. The handlers reply with what `catalogs` returns, except for
 * indexing, which is only started here.
 */
import type { Engine } from '../engine.ts'
import { list, text } from '../requests/check.ts'
import type { Answers } from '../requests/router.ts'

/** Answers questions about the photographer's Lightroom catalogs. */
export function answerCatalogs({ catalogs }: Engine): Answers {
  const pathsOf = (paths: string[]) => list(paths, 'lrcat_paths').map(path => text(path, 'lrcat_paths'))
  return {
    getRecentCatalogs: async () => ({ recent_catalogs: await catalogs.recent() }),
    // A limit that is missing, 0 or not a number becomes 1.
    getLRLastCatalogImports: ({ body }) =>
      catalogs.imports(text(body.lrcat_path, 'lrcat_path'), Number(body.limit) || 1),
    countImportedFiles: async ({ body }) => ({
      imported_files_count: await catalogs.countImported(
        text(body.lrcat_path, 'lrcat_path'),
        list(body.files, 'files'),
      ),
    }),

    indexCatalog({ body }) {
      text(body.lrcat_path, 'lrcat_path')
      // Not awaited, so the reply does not wait for the reading. The path is therefore checked
      // before, while the request can still fail.
      void catalogs.read(body)
    },
    listCatalogFolders: ({ body }) => catalogs.folders(pathsOf(body.lrcat_paths), body.filters ?? {}),
    listCatalogCollections: ({ body }) => catalogs.collections(pathsOf(body.lrcat_paths), body.filters ?? {}),
    async countTrainingImages({ body }) {
      const counts = await catalogs.count(list(body.lrcats, 'lrcats'))
      // The counts belong to the catalogs by position, so both lists must keep the same order.
      return { lrcats: body.lrcats.map(({ lrcat_path }, at) => ({ lrcat_path, image_count: counts[at]! })) }
    },
  }
}
