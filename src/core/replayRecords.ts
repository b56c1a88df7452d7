/** What the session-replay service may see of requests: where they went, never what they held. */
interface NetworkRecord {
  headers?: Record<string, string>
  body?: unknown
}

/**
 * Must be in lower case, since `redactHeader` lowers a name before it looks here.
 */
const REDACTED_HEADER_NAMES = ['authorization', 'cookie', 'set-cookie', 'x-api-key']

export function sanitizeReplayRequest<Request extends NetworkRecord & { url: string }>(request: Request): Request {
  // Cuts from the first `?` or `#`; the `s` flag lets the match run across line breaks.
  return { ...sanitizeReplayResponse(request), url: request.url.replace(/[?#].*$/s, '') }
}

export function sanitizeReplayResponse<Response extends NetworkRecord>(response: Response): Response {
  const headers = response.headers && Object.fromEntries(Object.entries(response.headers).map(redactHeader))
  // `body` comes after the spread, so it overrides the original. A record without headers gets
  // none.
  return { ...response, ...(headers && { headers }), body: undefined }
}

function redactHeader([name, value]: [string, string]): [string, string] {
  return [name, REDACTED_HEADER_NAMES.includes(name.toLowerCase()) ? '[REDACTED]' : value]
}
