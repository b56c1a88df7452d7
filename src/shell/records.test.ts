import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { readRecord, replaceRecord } from './records.ts'

test('a file with a typing error reads as empty and is put aside before it is written again', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'records-'))
  const file = path.join(folder, 'keys.json')
  expect(await replaceRecord(file, { undo: 'F9' })).toBeUndefined()
  expect(await replaceRecord(file, { undo: 'F8' })).toBeUndefined()
  await writeFile(file, '{"undo": "F7",}')
  expect(await readRecord(file)).toEqual({})

  const answers = await Promise.all([replaceRecord(file, { undo: 'F6' }), replaceRecord(file, { undo: 'F5' })])
  const aside = answers.find(Boolean)!
  expect((await readdir(folder)).sort()).toEqual([aside, 'keys.json'].sort())
  expect(await readFile(path.join(folder, aside), 'utf8')).toBe('{"undo": "F7",}')
  expect(await readRecord(file)).toEqual({ undo: 'F5' })
  await rm(folder, { recursive: true })
})
