/*
 * Hands the reading of a project's images to a worker and joins the parts it sends back into one
 * document. All calls share the worker, so an id ties each part to its entry in the map, which is
 * removed when the request ends.
 */
import { type AssetsDocument, operations } from '../../../platform/engine/contract.ts'
import { quorrinBaseUrl } from './address.ts'
import type { AssetsPart } from './assets.worker.ts'
import type { RequestResult } from './result.ts'

const worker = new Worker(new URL('./assets.worker.ts', import.meta.url), { type: 'module' })
const asked = new Map<number, { document: Required<Pick<AssetsDocument, 'data' | 'included'>>; done: Done }>()
type Done = (result: RequestResult<AssetsDocument>) => void
let lastId = 0

/** Reads the images of a project with their scenes and stacks. It never blocks the page, however many there are. */
export function readAssets(projectId: string): Promise<RequestResult<AssetsDocument>> {
  const id = ++lastId
  worker.postMessage({ id, url: quorrinBaseUrl + operations.getAssets.path.replace(':project', projectId) })
  // The executor runs at once, so the entry exists before the worker's first message can be
  // handled.
  return new Promise(done => asked.set(id, { document: { data: [], included: [] }, done }))
}

worker.addEventListener('message', ({ data: part }: MessageEvent<AssetsPart>) => {
  const { document, done } = asked.get(part.id)!
  // A failure ends the request, and parts collected so far are discarded.
  if ('status' in part) {
    asked.delete(part.id)
    return done({ error: { status: part.status, data: part.answer } })
  }
  // Parts are appended in the order of their arrival, which keeps the engine's order.
  for (const resource of part.data) document.data.push(resource)
  for (const resource of part.included) document.included.push(resource)
  if (!part.isLast) return
  asked.delete(part.id)
  done({ data: document })
})
