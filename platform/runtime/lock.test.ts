import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { takeLock } from './lock.ts'

test('a data folder that cannot be written to gives a clear message', async () => {
  const belowFile = `${import.meta.filename}/data`
  await expect(takeLock(belowFile, [], () => {})).rejects.toThrow(`Nothing can be written into ${belowFile}`)
})

test('a damaged lock does not count', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lock-'))
  await writeFile(join(folder, 'lock'), 'no database'.repeat(100))
  expect(await takeLock(folder, [], () => {})).toBe(true)
  await rm(folder, { recursive: true }).catch(() => {}) // Windows keeps open files
})
