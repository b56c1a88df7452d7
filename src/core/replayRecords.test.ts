/*
 * Checks one request that holds a confidential text in its query, a header and its body. `toEqual`
 * counts the undefined body as absent.
 */
import { expect, test } from 'vitest'
import { sanitizeReplayRequest } from './replayRecords.ts'

test('a recorded request shows neither its query, nor its body, nor who sent it', () => {
  const request = {
    url: 'https://cloud/user?token=secret#me',
    headers: { Authorization: 'secret', Accept: 'json' },
    body: 'secret',
  }
  expect(sanitizeReplayRequest(request)).toEqual({
    url: 'https://cloud/user',
    headers: { Authorization: '[REDACTED]', Accept: 'json' },
  })
})
