import { setImmediate as nextTurn } from 'node:timers/promises'
import { resource } from '../check.ts'
import type { Answer } from '../contract.ts'
import type { Engine } from '../engine.ts'
import type { Pieces } from '../ingest/copier/listing.ts'
import { cardFilesOf, folderOf, readOrder } from '../ingest/order.ts'
import { type Answers, plainId } from '../router.ts'

/** Memory cards and other folders that photographs are copied from. */
export function answerIngest({ cards, ingests }: Engine): Answers {
  return {
    async listIngestFiles({ query }) {
      return streamed(await cards.run('listCard', folderOf(query._path))) as unknown as Answer<'listIngestFiles'>
    },
    async listIngestSessions({ query }) {
      const gap = Number(query._time_gap_minutes) || SESSION_GAP_MINUTES
      const found = await cards.run('listSessions', folderOf(query._path), gap)
      return streamed(found) as unknown as Answer<'listIngestSessions'>
    },
    async getIngestMetadata({ body }) {
      const { id } = resource(body.data)
      const attributes = await cards.run('informationOf', cardFilesOf(body))
      return { data: { type: 'metadata', id, attributes } }
    },

    async startIngest({ body }) {
      const { ingests: data, size } = await ingests.start(readOrder(body))
      return { data, meta: { ingest_size: size } }
    },
    listIncompleteIngests: () => ({ data: ingests.list() }),
    resumeIngest: ({ params }) => ingests.resume(plainId(params.ingest)),
    deleteIngest: ({ params }) => ingests.remove(plainId(params.ingest)),
  }
}

const SESSION_GAP_MINUTES = 120

async function* streamed({ data, included }: Pieces): AsyncGenerator<string> {
  yield '{"data":['
  yield* joined(data)
  yield '],"included":['
  yield* joined(included)
  yield ']}'
}
async function* joined(pieces: string[]): AsyncGenerator<string> {
  for (const [at, piece] of pieces.entries()) {
    yield at ? `,${piece}` : piece
    await nextTurn()
  }
}
