import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { photograph } from '../../../../test/engine.ts'
import { noteAt } from '../../prints/notes.ts'
import { deleteFiles } from './deleting.ts'

test('a photograph stays that has just got the name of one that is to go', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'deleting-'))
  const path = join(folder, 'A.JPG')
  await writeFile(path, await photograph())
  const note = (await noteAt(path))!
  const goes = (print?: string) =>
    deleteFiles(folder, [{ id: 'A', type: 'JPG', path, forGood: true, note: { ...note, ctimeMs: 0, print } }], false)
  expect(await goes('of another one')).toEqual([[path, expect.objectContaining({ problem: 'changed' })]])
  expect(await readdir(folder)).toEqual(['A.JPG'])
  expect(await goes(note.print)).toEqual([])
  expect(await readdir(folder)).toEqual([])
  await rm(folder, { recursive: true })
})
