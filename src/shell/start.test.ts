import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

/** Inside the project, because the program needs its packages. */
const cache = path.resolve(import.meta.dirname, '../../.cache')
let program: string
const at = (name: string) => path.join(program, name)
const main = (version: string) =>
  `import { writeFileSync } from 'node:fs'; writeFileSync(${JSON.stringify(at('ran'))}, '${version}')`

beforeEach(() => {
  mkdirSync(cache, { recursive: true })
  program = mkdtempSync(path.join(cache, 'start-'))
  mkdirSync(at('src/shell'), { recursive: true })
  for (const name of ['start.ts', 'versions.ts'])
    copyFileSync(path.join(import.meta.dirname, name), at(`src/shell/${name}`))
  writeFileSync(at('package.json'), '{"version":"1.9.0","type":"module"}')
  writeFileSync(at('src/shell/main.ts'), main('1.9.0'))
  install('1.2.0', main('1.2.0'))
})
afterEach(() => rmSync(program, { recursive: true, force: true, maxRetries: 5 }))

function install(version: string, script: string): void {
  mkdirSync(at(`versions/${version}/src/shell`), { recursive: true })
  writeFileSync(at(`versions/${version}/src/shell/main.ts`), script)
}
const start = () => execFileSync(process.execPath, [at('src/shell/start.ts')], { stdio: 'pipe' })
const ran = () => existsSync(at('ran')) && readFileSync(at('ran'), 'utf8')

test.each([
  ['this version when updates are older', [], '1.9.0'],
  ['the newest update', ['1.10.0', '1.9.5', '2.0.0.ready'], '1.10.0'],
])('starts %s', (_, versions, expected) => {
  for (const version of versions) install(version, main(version))
  start()
  expect(ran()).toBe(expected)
})

test('a broken update is put aside, and the previous version starts', async () => {
  install('2.0.0', 'throw new Error("broken")')
  expect(start).toThrow('broken')
  await vi.waitFor(() => expect(ran()).toBe('1.9.0'), 20_000)
  expect(existsSync(at('versions/2.0.0.refused'))).toBe(true)
})

test('an update that is killed while starting is put aside after the second time', async () => {
  install('2.0.0', 'process.kill(process.pid, "SIGKILL")')
  expect(start).toThrow()
  expect(start).toThrow()
  expect(ran()).toBe(false)
  expect(start).toThrow('ended at each start')
  await vi.waitFor(() => expect(ran()).toBe('1.9.0'), 20_000)
})

test('an update that has run before is never put aside, however often it is killed while starting', () => {
  const claims = `import { claimVersion } from './versions.ts'; claimVersion()`
  const works = `${claims}; ${main('2.0.0')}`
  install('2.0.0', works)
  copyFileSync(at('src/shell/versions.ts'), at('versions/2.0.0/src/shell/versions.ts'))
  writeFileSync(at('versions/2.0.0/package.json'), '{"version":"2.0.0","type":"module"}')
  start()
  install('2.0.0', 'process.kill(process.pid, "SIGKILL")')
  for (let time = 0; time < 3; time++) expect(start).toThrow()
  rmSync(at('ran'))
  install('2.0.0', works)
  start()
  expect(ran()).toBe('2.0.0')
})

test.runIf(process.platform === 'linux')('other users can neither see the link nor plant code', () => {
  const told = `[process.env.NODE_COMPILE_CACHE, readFileSync('/proc/self/cmdline', 'utf8')].join()`
  writeFileSync(at('src/shell/main.ts'), `import { readFileSync } from 'node:fs'; console.log(${told})`)
  const { NODE_COMPILE_CACHE: _, ...env } = process.env
  const start = [at('src/shell/start.ts'), 'orvelletessary://auth?token=abc']
  const heard = execFileSync(process.execPath, start, { env: { ...env, HOME: program } }).toString()
  expect(heard).toContain(at('.cache/orvelle-tessary'))
  expect(heard).not.toContain('abc')
})
