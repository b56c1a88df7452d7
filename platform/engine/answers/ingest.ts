/*
 * Lists what is on a card or in a folder, and starts, lists, resumes and removes the copying of
 * photographs. Questions about cards are run by `cards`, and the two that list a folder return
 * their result through a file of `exchange`. The copying itself is left to `ingests`.
 */
import type { Answer } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { cardFilesOf } from '../ingest/copier/order.ts'
import { ingestedImages } from '../records/ingests.ts'
import { folderOf, resource } from '../requests/check.ts'
import { type Answers, plainId } from '../requests/router.ts'

/** Answers questions about memory cards and other folders that photographs are copied from. */
export function answerIngest({ cards, database, exchange, ingests }: Engine): Answers {
  return {
    async listIngestFiles({ query }) {
      const file = exchange.file()
      // The task must have finished before `take` uses the file, so it is awaited although it
      // returns nothing that is used here.
      await cards.run('listCard', folderOf(query._path), file)
      return exchange.take(file) as unknown as Answer<'listIngestFiles'>
    },
    async listIngestSessions({ query }) {
      const file = exchange.file()
      // A gap that is missing, 0 or not a number becomes 120 minutes.
      const gap = Number(query._time_gap_minutes) || SESSION_GAP_MINUTES
      await cards.run('listSessions', folderOf(query._path), gap, file)
      return exchange.take(file) as unknown as Answer<'listIngestSessions'>
    },
    async getIngestMetadata({ body }) {
      const { id } = resource(body.data)
      const attributes = await cards.run('informationOf', cardFilesOf(body))
      return { data: { type: 'metadata', id, attributes } }
    },

    async startIngest({ body }) {
      // The cast is needed because the body is declared as an object but arrives here as text.
      const { ingests: data, size } = await ingests.start(body as unknown as string) // the path of its file
      return { data, meta: { ingest_size: size } }
    },
    getIncompleteIngestions: () => ({ data: ingests.list() }),
    // Gives only types and ids, without attributes.
    listIngestedAssets: ({ params }) => ({
      data: ingestedImages(database, plainId(params.project)).map(id => ({ type: 'asset', id })),
    }),
    resumeIncompleteIngestion: ({ params }) => ingests.resume(plainId(params.ingest)),
    markBackupRead: ({ params }) => ingests.markBackupRead(plainId(params.project)),
    deleteIncompleteIngestion: ({ params }) => ingests.remove(plainId(params.ingest)),
  }
}

const SESSION_GAP_MINUTES = 120
