import type { ServerResponse } from 'node:http'
import type { DriveResource, EngineEvents, Operations, pictures } from '../contract.ts'
import type { Engine } from '../engine.ts'

/** What a test can set with POST /_test, if the environment allows it. */
export interface Switches {
  /** The answers to change: those of an operation, of a kind of picture, or of an address such as "GET /edit/style". */
  operation?: keyof Operations | keyof typeof pictures | `${string} /${string}`
  /**
   * Delays or replaces these answers, also for requests that the engine cannot handle yet. null restores the usual
   * ones.
   */
  answer?: OtherAnswer | null
  /** Ends all event streams once. */
  dropEvents?: boolean
  /** Sends an event to all pages now. */
  event?: { [Name in keyof EngineEvents]: { name: Name; document: EngineEvents[Name] } }[keyof EngineEvents]
  /** Mounts these simulated drives, and removes those of the last request. */
  drives?: DriveResource[]
  /** Additional milliseconds for analysing each image, and for copying it from a card. */
  slowness?: number
}
interface OtherAnswer {
  delay?: number
  status?: number
  /** Text is sent as it is, everything else as JSON. */
  body?: unknown
  /** Bytes in base64, instead of a body. */
  bytes?: string
  /** The number of requests that are answered this way. */
  times?: number
}

const changed = new Map<string, OtherAnswer>()

export const areSwitchesOn = process.env.QUORRIN_TEST_SWITCHES === 'true'

export async function applySwitches({ events, drives, workshop }: Engine, given: Switches): Promise<void> {
  if (given.operation && given.answer) changed.set(given.operation, given.answer)
  else if (given.operation) changed.delete(given.operation)
  if (given.dropEvents) events.drop()
  if (given.event) events.send(given.event.name, given.event.document)
  if (given.drives) await drives.pretend(given.drives)
  if (given.slowness !== undefined) workshop.slowness = given.slowness
}

/** Delays or replaces an answer if a test has asked for it. Returns whether it was replaced. */
export async function answerForTest(names: (string | undefined)[], response: ServerResponse): Promise<boolean> {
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
