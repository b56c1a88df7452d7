import type { Engine } from '../engine.ts'
import { readOrder } from '../ingest/order.ts'
import { type Answers, plainId } from '../router.ts'

/** Memory cards and other folders that photographs are copied from. */
export function answerIngest({ ingests }: Engine): Answers {
  return {
    async startIngest({ body }) {
      const { ingests: data, size } = await ingests.start(readOrder(body))
      return { data, meta: { ingest_size: size } }
    },
    listIncompleteIngests: () => ({ data: ingests.list() }),
    resumeIngest: ({ params }) => ingests.resume(plainId(params.ingest)),
    deleteIngest: ({ params }) => ingests.remove(plainId(params.ingest)),
  }
}
