import type { ServerResponse } from 'node:http'
import type { DriveResource, Operations } from './contract.ts'
import type { Engine } from './engine.ts'

/** What a test can ask for at POST /_test, while the environment says that tests may. */
export interface Switches {
  /** Answers of one operation: late, or other than usual. Null: as usual again. */
  operation?: keyof Operations
  answer?: { delay?: number; status?: number; body?: unknown } | null
  /** Ends all event streams once. */
  dropEvents?: boolean
  /** Made-up drives, mounted now; those of the request before are gone. */
  drives?: DriveResource[]
  /** Milliseconds that each image takes longer to analyse. */
  slowness?: number
}

const changed = new Map<string, NonNullable<Switches['answer']>>()

export const areSwitchesOn = process.env.QUORRIN_TEST_SWITCHES === 'true'

export async function flip({ events, drives, workshop }: Engine, given: Switches): Promise<void> {
  if (given.operation && given.answer) changed.set(given.operation, given.answer)
  else if (given.operation) changed.delete(given.operation)
  if (given.dropEvents) events.drop()
  if (given.drives) await drives.pretend(given.drives)
  if (given.slowness !== undefined) workshop.slowness = given.slowness
}

/** Waits as long as a test asked for, and answers in its words: true when it did. */
export async function answerOtherwise(operation: string, response: ServerResponse): Promise<boolean> {
  const { delay = 0, status, body } = changed.get(operation) ?? {}
  if (delay) await new Promise(resolve => setTimeout(resolve, delay))
  if (status === undefined) return false
  response.writeHead(status, { 'Content-Type': typeof body === 'string' ? 'text/plain' : 'application/vnd.api+json' })
  response.end(typeof body === 'string' ? body : JSON.stringify(body ?? {}))
  return true
}
