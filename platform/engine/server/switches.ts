import type { ServerResponse } from 'node:http'
import type { DriveResource, EngineEvents, Operations, pictures } from '../contract.ts'
import type { Engine } from '../engine.ts'

/** What a test can ask for at POST /_test, while the environment says that tests may. */
export interface Switches {
  /** Which answers change: those of an operation, of a kind of picture, or of an address such as "GET /edit/style". */
  operation?: keyof Operations | keyof typeof pictures | `${string} /${string}`
  /** Late, or other than usual; also of what the engine cannot do yet. Null: as usual again. */
  answer?: OtherAnswer | null
  /** Ends all event streams once. */
  dropEvents?: boolean
  /** An event that every page hears now. */
  event?: { [Name in keyof EngineEvents]: { name: Name; document: EngineEvents[Name] } }[keyof EngineEvents]
  /** Made-up drives, mounted now; those of the request before are gone. */
  drives?: DriveResource[]
  /** Milliseconds that each image takes longer to analyse, and to be copied from a card. */
  slowness?: number
}
interface OtherAnswer {
  delay?: number
  status?: number
  /** A text is sent as such, everything else as JSON. */
  body?: unknown
  /** Bytes in base64, in place of a body. */
  bytes?: string
  /** So many requests; then as usual again. */
  times?: number
}

const changed = new Map<string, OtherAnswer>()

export const areSwitchesOn = process.env.QUORRIN_TEST_SWITCHES === 'true'

export async function flip({ events, drives, workshop }: Engine, given: Switches): Promise<void> {
  if (given.operation && given.answer) changed.set(given.operation, given.answer)
  else if (given.operation) changed.delete(given.operation)
  if (given.dropEvents) events.drop()
  if (given.event) events.send(given.event.name, given.event.document)
  if (given.drives) await drives.pretend(given.drives)
  if (given.slowness !== undefined) workshop.slowness = given.slowness
}

/** Waits as long as a test asked for, and answers in its words: true when it did. */
export async function answerOtherwise(names: (string | undefined)[], response: ServerResponse): Promise<boolean> {
  const name = names.find(name => name && changed.has(name))
  if (!name) return false
  const { delay = 0, status, body, bytes, times } = changed.get(name)!
  if (times === 1) changed.delete(name)
  else if (times) changed.set(name, { ...changed.get(name), times: times - 1 })
  if (delay) await new Promise(resolve => setTimeout(resolve, delay))
  if (status === undefined) return false
  const isText = typeof body === 'string'
  const type = bytes ? 'application/octet-stream' : isText ? 'text/plain' : 'application/vnd.api+json'
  response.writeHead(status, { 'Content-Type': type })
  response.end(bytes ? Buffer.from(bytes, 'base64') : isText ? body : JSON.stringify(body ?? {}))
  return true
}
