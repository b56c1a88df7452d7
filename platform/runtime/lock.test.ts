import { execFileSync } from 'node:child_process'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { takeLock } from './lock.ts'

test('a data folder that cannot be written to gives a clear message', async () => {
  const belowFile = `${import.meta.filename}/data`
  await expect(takeLock(belowFile, [], () => true)).rejects.toThrow(`Nothing can be written into ${belowFile}`)
})

test('a second start passes on what it should open, but not while the first is ending', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lock-'))
  const answers = [false, false, true]
  const heard = vi.fn(() => answers.shift()!)
  expect(await takeLock(folder, [], heard)).toBe(true)
  expect(await takeLock(folder, ['/shoot'], () => true)).toBe(false)
  expect(heard.mock.calls).toEqual(Array(3).fill([['/shoot']]))
  await rm(folder, { recursive: true }).catch(() => {}) // Windows keeps open files
})

test('nothing that file managers cannot copy is left behind', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lock-'))
  const program = `const { takeLock } = await import(process.argv[1])
    if (await takeLock(process.argv[2], [], () => true)) process.exit()`
  const lock = new URL('./lock.ts', import.meta.url).href
  execFileSync(process.execPath, ['--input-type=module', '--eval', program, lock, folder])
  const left = await readdir(folder, { withFileTypes: true })
  expect(left.filter(file => !file.isFile())).toEqual([])
  await rm(folder, { recursive: true })
})

test('a damaged lock does not count', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lock-'))
  await writeFile(join(folder, 'lock'), 'no database'.repeat(100))
  expect(await takeLock(folder, [], () => true)).toBe(true)
  await rm(folder, { recursive: true }).catch(() => {}) // Windows keeps open files
})
