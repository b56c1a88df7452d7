import { mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { Database } from './database.ts'
import { renameFiles, resumeMoves, resumeMovesOf } from './moves.ts'

let folder: string
let database: Database
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'moves-'))
  database = new Database(':memory:')
  database.run('insert into projects (id, attributes) values (?, ?)', 'shoot', '{}')
  for (const name of ['A', 'B'])
    database.run('insert into images (id, project, path, types) values (?, ?, ?, ?)', name, 'shoot', name, '["JPG"]')
})
afterEach(async () => {
  database.close()
  await rm(folder, { recursive: true })
})

/** The plan to swap A and B, and the files as the end of the engine left them. */
async function interrupt(step: 'aside' | 'place' | 'back', left: Record<string, string>): Promise<void> {
  const at = (name: string) => join(folder, name)
  for (const [name, content] of Object.entries(left)) await writeFile(at(name), content)
  const files = [
    { from: at('A.JPG'), aside: at('A.moving'), to: at('B.JPG') },
    { from: at('B.JPG'), aside: at('B.moving'), to: at('A.JPG') },
  ]
  const images = [
    { id: 'A', path: 'B', types: '["JPG"]' },
    { id: 'B', path: 'A', types: '["JPG"]' },
  ]
  database.run('insert into moves (id, plan) values (?, ?)', 'swap', JSON.stringify({ step, files, images, folder }))
}
const contents = async () =>
  Object.fromEntries(
    await Promise.all((await readdir(folder)).map(async name => [name, await readFile(join(folder, name), 'utf8')])),
  )
const pathOf = (id: string) => database.get<{ path: string }>('select path from images where id = ?', id)?.path

const before = { 'A.JPG': 'a', 'B.JPG': 'b' }
const after = { 'A.JPG': 'b', 'B.JPG': 'a' }
test.each([
  ['before anything moved', 'aside', { 'A.JPG': 'a', 'B.JPG': 'b' }, before],
  ['while setting aside', 'aside', { 'A.moving': 'a', 'B.JPG': 'b' }, before],
  ['with all set aside', 'place', { 'A.moving': 'a', 'B.moving': 'b' }, after],
  ['with a name taken and not yet filled', 'place', { 'A.moving': 'a', 'B.moving': 'b', 'B.JPG': '' }, after],
  ['while putting in place', 'place', { 'B.JPG': 'a', 'B.moving': 'b' }, after],
  ['with one copied to its place', 'place', { 'A.moving': 'a', 'B.JPG': 'a', 'B.moving': 'b' }, after],
  ['while taking back what failed', 'back', { 'B.JPG': 'a', 'B.moving': 'b' }, before],
  ['with all in place', 'place', { 'B.JPG': 'a', 'A.JPG': 'b' }, after],
] as const)('names swapped: interrupted %s', async (_, step, left, expected) => {
  await interrupt(step, left)
  await resumeMoves(database)
  expect(await contents()).toEqual(expected)
  expect(pathOf('A')).toBe(expected === after ? 'B' : 'A')
  expect(database.all('select * from moves')).toEqual([])
})

test('nothing is taken for done while the drive is away', async () => {
  await interrupt('place', {})
  await resumeMoves(database)
  expect(pathOf('A')).toBe('A')
  expect(database.all('select * from moves')).toHaveLength(1)
})

test('files find their names in a folder that has another one by now', async () => {
  await interrupt('place', { 'A.moving': 'a', 'B.moving': 'b' })
  const former = folder
  await rename(former, (folder = `${former}-renamed`))
  await resumeMovesOf(database, 'shoot', folder)
  expect(await contents()).toEqual(after)
})

test.runIf(process.platform === 'linux')(
  'what cannot go to another disk as a whole comes back from there',
  async () => {
    const other = await mkdtemp('/dev/shm/moves-')
    for (const name of ['A.JPG', 'B.JPG']) await writeFile(join(folder, name), name)
    await writeFile(join(other, 'B.JPG'), 'another one')
    const files = ['A.JPG', 'B.JPG'].map(name => ({ from: join(folder, name), to: join(other, name) }))
    await expect(renameFiles(database, { images: [], files })).rejects.toThrow('EEXIST')
    expect(await contents()).toEqual({ 'A.JPG': 'A.JPG', 'B.JPG': 'B.JPG' })
    expect(await readdir(other)).toEqual(['B.JPG'])
    await rm(other, { recursive: true })
  },
)

test('a name taken in between brings all files back', async () => {
  for (const name of ['A.JPG', 'B.JPG', 'C.JPG']) await writeFile(join(folder, name), name)
  const to = (from: string, to: string) => ({ from: join(folder, from), to: join(folder, to) })
  const files = [to('A.JPG', 'D.JPG'), to('B.JPG', 'C.JPG')]
  await expect(renameFiles(database, { images: [], files })).rejects.toThrow('EEXIST')
  expect(await contents()).toEqual({ 'A.JPG': 'A.JPG', 'B.JPG': 'B.JPG', 'C.JPG': 'C.JPG' })
})
