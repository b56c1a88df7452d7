/*
 * Logs failed cloud requests outside development, masking secret fields in the request body.
 */
import { log } from '../../core/log.ts'
import type { CloudAnswer } from './cache.ts'

const SECRETS = new Set(['password', 'refresh_token'])

/** Logs a failed request without passwords and tokens. */
export function logFailedRequest(endpoint: string, body: object | undefined, answer: CloudAnswer): void {
  if (import.meta.env.DEV) return
  log.info('Failed request ', {
    endpoint,
    status: answer.status || undefined,
    response: JSON.stringify(answer.data ?? {}),
    headers: JSON.stringify(answer.headers),
    requestPayload: body && JSON.parse(JSON.stringify(body, redact)),
  })
}

/**
 * JSON.stringify calls this for nested keys too, so { data: { attributes: { password: 'x' } } } is
 * logged with '[REDACTED]' instead of 'x'.
 */
const redact = (name: string, value: unknown) => (SECRETS.has(name) ? '[REDACTED]' : value)
