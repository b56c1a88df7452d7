import { mkdtemp, readdir, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { photograph } from '../../../../test/engine.ts'
import { noteAt } from '../../prints/notes.ts'
import { deleteFiles } from './deleting.ts'

test('a photograph that has just got the name of one to be deleted stays', async () => {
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

test('a side file stays if its photograph has gone and another one has got the name', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'deleting-'))
  const path = join(folder, 'A.xmp')
  await writeFile(path, 'of the reject')
  const note = (await noteAt(path))!
  const raw = { id: 'A', type: 'NEF', path: join(folder, 'A.NEF'), forGood: true, note }
  await writeFile(path, 'of the photograph that is now A.JPG')
  expect(await deleteFiles(folder, [raw, { ...raw, type: 'xmp', path }], false)).toEqual([])
  expect(await readdir(folder)).toEqual(['A.xmp'])
  await rm(folder, { recursive: true })
})

test('a photograph stays that was copied back to a memory card before its deletion was continued', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'deleting-'))
  const path = join(folder, 'A.JPG')
  await writeFile(path, await photograph())
  const now = (await noteAt(path))!
  const note = { ...now, birthtimeMs: now.birthtimeMs! - 1000 } // cards don't tell the last change
  const doomed = { id: 'A', type: 'JPG', path, forGood: true, note }
  expect(await deleteFiles(folder, [doomed], true)).toEqual([[path, expect.objectContaining({ problem: 'changed' })]])
  expect(await readdir(folder)).toEqual(['A.JPG'])
  await rm(folder, { recursive: true })
})

test.runIf(process.platform === 'linux')(
  'a photograph that gets the name of a reject as that is deleted comes back',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'deleting-'))
    vi.stubEnv('XDG_DATA_HOME', join(folder, 'share'))
    const [path, good] = [join(folder, 'A.JPG'), join(folder, 'B.JPG')]
    for (const file of [path, good]) await writeFile(file, await photograph())
    const note = (await noteAt(path))!
    const its = await noteAt(good)
    vi.doMock('trash', async original => {
      const { default: trash } = await original<typeof import('trash')>()
      const late: typeof trash = async (...given) => {
        await rename(good, path)
        return await trash(...given)
      }
      return { default: late }
    })
    const failed = await deleteFiles(folder, [{ id: 'A', type: 'JPG', path, forGood: false, note }], false)
    expect(failed).toEqual([[path, expect.objectContaining({ problem: 'changed' })]])
    expect((await noteAt(path))?.print).toBe(its!.print)
    await rm(folder, { recursive: true })
  },
)
