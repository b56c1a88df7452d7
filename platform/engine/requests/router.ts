import { type Answer, type Input, type Operations, operations } from '../contract.ts'
import { Refusal } from './refusal.ts'

/** An answer with a status other than 200. */
export class Reply<Body> {
  readonly status: number
  readonly body: Body | undefined
  constructor(status: number, body?: Body) {
    this.status = status
    this.body = body
  }
}

type AnswerOrReply<Name extends keyof Operations> = Answer<Name> | Reply<Answer<Name>>
export type Answers = {
  [Name in keyof Operations]?: (input: Input<Name>, wait: Wait) => AnswerOrReply<Name> | Promise<AnswerOrReply<Name>>
}
/** Whether the page has given up waiting. Work that has not begun by then must not be done any more. */
export interface Wait {
  readonly isOver: boolean
}

export interface Match {
  name: string
  params: Record<string, string>
}
type Route = { method: string; name: string; steps: string[] }

export const routes: Route[] = Object.entries(operations).map(([name, { method, path }]) => route(name, method, path))

export function route(name: string, method: string, path: string): Route {
  return { name, method, steps: path.split('/') }
}

/** Returns the route of an address, with the values of its named parts. Project and asset ids lose their dashes. */
export function match(among: Route[], method: string, path: string): Match | undefined {
  const steps = path.replace(/(.)\/$/, '$1').split('/')
  for (const { name, method: wanted, steps: pattern } of among) {
    if (method !== wanted || steps.length !== pattern.length) continue
    if (!pattern.every((step, at) => (step.startsWith(':') ? steps[at] : step === steps[at]))) continue
    const params: Record<string, string> = {}
    pattern.forEach((step, at) => {
      if (!step.startsWith(':')) return
      const value = decode(steps[at]!)
      params[step.slice(1)] = step === ':project' || step === ':asset' ? plainId(value) : value
    })
    return { name, params }
  }
  return undefined
}

function decode(step: string): string {
  try {
    return decodeURIComponent(step)
  } catch {
    throw new Refusal(400, 'The address cannot be read')
  }
}

/** Returns the id without dashes. Project and asset ids are accepted with dashes, but always sent without. */
export function plainId(id: string): string {
  return id.replaceAll('-', '').toLowerCase()
}

/**
 * Converts the values of an address: "true" and "false" become booleans, and numbers become numbers if `String`
 * restores their text.
 */
export function readQuery(search: URLSearchParams): Record<string, string | number | boolean> {
  return Object.fromEntries(
    [...search].map(([name, value]) => [
      name,
      value === 'true' ? true : value === 'false' ? false : String(Number(value)) === value ? Number(value) : value,
    ]),
  )
}
