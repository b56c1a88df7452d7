import {
  type Answer,
  type Input,
  type Operation,
  type Operations,
  operations,
} from '../../../platform/engine/contract.ts'
import { appStore } from '../../core/store.ts'
import { cloudSession } from '../cloud/session.ts'
import { selectActiveAccountId } from '../signIn/select.ts'
import { quorrinBaseUrl, unstored } from './address.ts'
import { limitConcurrency } from './limitConcurrency.ts'
import { offlineResult, type RequestResult } from './result.ts'

interface Parts {
  params?: Record<string, string>
  query?: Record<string, unknown>
  body?: unknown
}
interface Options {
  signal?: AbortSignal
  /** Milliseconds from the moment when the request is sent. */
  timeout?: number
}

/**
 * Slow requests may use only two of the browser's six connections to the engine, so that a rating never has to wait.
 */
const queueSlow = limitConcurrency(2)

/**
 * Sends a request to the engine. If it acts for the signed-in user and is refused, it is sent again with renewed
 * tokens.
 */
export async function request<Name extends keyof Operations>(
  name: Name,
  input: Input<Name>,
  options: Options = {},
): Promise<RequestResult<Answer<Name>>> {
  const operation: Operation<never, unknown> = operations[name]
  const ask = () => (operation.isSignedIn ? authenticatedEngineRequest : send)(operation, input as Parts, options)
  return (await (operation.isSlow ? queueSlow(ask) : ask())) as RequestResult<Answer<Name>>
}

async function authenticatedEngineRequest(operation: Operation<never, unknown>, parts: Parts, options: Options) {
  const { session } = cloudSession
  const sendAs = (token: string | null) =>
    send(
      operation,
      parts,
      { timeout: 30_000, ...options },
      {
        accept: 'application/json',
        Authorization: `Bearer ${token}`,
        'Orvelle-Account-Id': selectActiveAccountId(appStore.getState()) ?? '',
      },
    )
  const token = cloudSession.getToken()
  const answer = await sendAs(token)
  if (answer.error?.status !== 401 && answer.error?.status !== 500) return answer
  const isRenewed = cloudSession.getToken() !== token || (await cloudSession.renewTokens()) === 'renewed'
  return isRenewed && cloudSession.session === session ? await sendAs(cloudSession.getToken()) : answer
}

async function send(
  { method, path }: Operation<never, unknown>,
  { params = {}, query, body }: Parts,
  { signal, timeout = 60_000 }: Options,
  headers: Record<string, string> = {},
): Promise<RequestResult<unknown>> {
  const late = AbortSignal.timeout(timeout)
  let response: Response
  let text: string
  try {
    response = await fetch(quorrinBaseUrl + fillPath(path, params) + queryText(query), {
      ...unstored,
      method,
      headers: body === undefined ? headers : { ...headers, 'Content-Type': typeOf(body) },
      body: body === undefined ? undefined : JSON.stringify(body),
      signal: signal ? AbortSignal.any([signal, late]) : late,
    })
    text = await response.text() // an engine that ends in the middle of its answer has not answered
  } catch {
    return offlineResult
  }
  const data = parse(text)
  return response.ok ? { data } : { error: { status: response.status, data: data ?? response.statusText } }
}

/** Returns the content type. A body with `data` or `meta` is a JSON:API document. */
const typeOf = (body: unknown) =>
  'data' in Object(body) || 'meta' in Object(body) ? 'application/vnd.api+json' : 'application/json'

function fillPath(path: string, params: Record<string, string>): string {
  return path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(params[name] ?? ''))
}

function queryText(query: Record<string, unknown> = {}): string {
  const given = Object.entries(query).flatMap(([name, value]) => (value === undefined ? [] : [[name, String(value)]]))
  return given.length ? `?${new URLSearchParams(given)}` : ''
}

function parse(text: string): unknown {
  try {
    return text ? JSON.parse(text) : undefined
  } catch {
    return text
  }
}
