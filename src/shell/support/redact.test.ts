import { expect, test } from 'vitest'
import { redactSecrets } from './redact.ts'

test.each([
  ['orvelletessary://auth?token=abc.def-1&', 'orvelletessary://auth?token=[REDACTED]&'],
  ['{"refresh_token":"abc","id":7}', '{"refresh_token":"[REDACTED]","id":7}'],
  [
    String.raw`data="{\"access_token\":\"abc\",\"id\":7}"`,
    String.raw`data="{\"access_token\":\"[REDACTED]\",\"id\":7}"`,
  ],
  ['backup --password hunter2 --user ana', 'backup --password [REDACTED] --user ana'],
  ['sync --api-key=k-123 /photos', 'sync --api-key=[REDACTED] /photos'],
  ['Authorization: Bearer abcdef123456', 'Authorization: Bearer [REDACTED]'],
  ['mounts smb://ana:secret@nas/photos', 'mounts smb://ana:[REDACTED]@nas/photos'],
  [`fetch http://localhost:33003/${'aB3_-'.repeat(6)}xy/projects`, 'fetch http://localhost:33003/[REDACTED]/projects'],
  ['got eyJhbGciOiJ.eyJzdWIi.c2ln back', 'got [REDACTED] back'],
  ['ARTIFACTS_AUTH_TOKEN":"<redacted>"', 'ARTIFACTS_AUTH_TOKEN":"<redacted>"'],
  ['The token refresh failed, status 503', 'The token refresh failed, status 503'],
  ['Copying /card/IMG_1.CR3 to /shoots/IMG_1.CR3', 'Copying /card/IMG_1.CR3 to /shoots/IMG_1.CR3'],
])('%s', (text, expected) => expect(redactSecrets(text)).toBe(expected))

test('a long word does not take longer than others', () => {
  const word = 'token-'.repeat(10_000)
  expect(redactSecrets(word)).toBe(word)
})
