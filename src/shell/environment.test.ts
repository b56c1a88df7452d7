import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { resolveQuorrinPort } from './environment.ts'

const production = 'com.orvelle.tessary'
const development = 'com.orvelle.tessary.dev'

test.each<[string | undefined, string, boolean, number]>([
  ['33010', production, false, 33010],
  [undefined, production, false, 33003],
  ['', 'COM.Orvelle.Tessary', false, 33003],
  ['80', production, false, 33003],
  ['70000', production, false, 33003],
  ['33010.5', production, false, 33003],
  ['abc', `${production}.internal`, false, 33004],
  [undefined, development, false, 33005],
  [undefined, development, true, 33006],
  [undefined, 'a', false, 33100 + (0xe40c292c % 100)],
])('port %s of %s, development %s, is %i', (envPort, bundleId, isDevMode, port) =>
  expect(resolveQuorrinPort({ envPort, bundleId, isDevMode })).toBe(port),
)

test('a settings file in the current folder is ignored', () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'foreign-'))
  writeFileSync(path.join(folder, '.env'), 'NODE_OPTIONS=--require /foreign.cjs')
  const script = `import('${new URL('environment.ts', import.meta.url)}').then(() => console.log(process.env.NODE_OPTIONS))`
  const { NODE_OPTIONS: _, ...env } = process.env
  expect(execFileSync(process.execPath, ['-e', script], { cwd: folder, env }).toString()).toBe('undefined\n')
  rmSync(folder, { recursive: true })
})
