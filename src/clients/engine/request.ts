import { type Answer, type Input, type Operations, operations } from '../../../platform/engine/contract.ts'
import { quorrinBaseUrl } from './address.ts'
import { offlineResult, type RequestResult } from './result.ts'

interface Parts {
  params?: Record<string, string>
  query?: Record<string, unknown>
  body?: unknown
}

export async function request<Name extends keyof Operations>(
  name: Name,
  input: Input<Name>,
  { signal, timeout = 60_000 }: { signal?: AbortSignal; timeout?: number } = {},
): Promise<RequestResult<Answer<Name>>> {
  const { method, path } = operations[name]
  const { params = {}, query, body } = input as Parts
  const late = AbortSignal.timeout(timeout)
  let response: Response
  let text: string
  try {
    response = await fetch(quorrinBaseUrl + fillPath(path, params) + queryText(query), {
      method,
      headers: body === undefined ? {} : { 'Content-Type': 'application/vnd.api+json' },
      body: body === undefined ? undefined : JSON.stringify(body),
      signal: signal ? AbortSignal.any([signal, late]) : late,
    })
    text = await response.text() // an engine that ends in the middle of its answer has not answered
  } catch {
    return offlineResult
  }
  const data = parse(text)
  return response.ok
    ? { data: data as Answer<Name> }
    : { error: { status: response.status, data: data ?? response.statusText } }
}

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
