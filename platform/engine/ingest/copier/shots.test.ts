/*
 * Runs whole copies between temporary folders that stand for cards and a shoot, and checks the
 * outcome and the files that lie there afterwards. The first test keeps one shoot through several
 * steps, so each step relies on the names that earlier ones have taken. The second replaces `stat`
 * to imitate a drive that tells sizes late.
 */
import '../../../../test/troubledDisks.ts'
import { mkdir, mkdtemp, mkdtempDisposable, readdir, readFile, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import * as disk from '../../../disk.ts'
import { Database } from '../../records/database.ts'
import { statOf } from './names.ts'
import { copyShot } from './shots.ts'

// The real functions keep working, but a test can replace one for all modules that import it.
vi.mock('../../../disk.ts', { spy: true })

test('photographs of two cards that get the same name both arrive, even if one card answers late', async () => {
  const home = await mkdtemp(join(tmpdir(), 'shots-'))
  const [destination, database] = [join(home, 'shoot'), join(home, 'data.db')]
  new Database(database).close()
  const factsOf = (card: string) => statOf(join(home, card, 'IMG_1.JPG'))!
  const copy = (card: string, unlessIn?: { folder: string; database: string }, original = factsOf(card)) => {
    const { size, mtimeMs: written } = original
    const shot = { source: join(home, card), path: 'IMG_1', destination, target: 'IMG_1' }
    return copyShot({ ...shot, files: [{ type: 'JPG', size, written }], unlessIn })
  }
  try {
    for (const folder of ['shoot', 'late', 'other']) await mkdir(join(home, folder))
    // The texts differ in length on purpose: with equal sizes and `unlessIn`, the second copy
    // would wait for the first.
    for (const card of ['late', 'other']) await writeFile(join(home, card, 'IMG_1.JPG'), `of the ${card} card`)
    await writeFile(join(home, 'late is slow'), '')
    const unlessIn = { folder: destination, database }
    const late = copy('late', unlessIn)
    expect(await copy('other', unlessIn)).toMatchObject({ state: 'copied', target: 'IMG_1' })
    await rm(join(home, 'late is slow'))
    expect(await late).toMatchObject({ state: 'copied', target: 'IMG_1_1' })
    const names = await readdir(destination)
    const texts = await Promise.all(names.map(name => readFile(join(destination, name), 'utf8')))
    expect(texts.sort()).toEqual(['of the late card', 'of the other card'])

    await writeFile(join(home, 'late/IMG_1.JPG'), 'of a card that was interrupted twice')
    // Both have the same source and path, so the second waits, then finds the first one's file and
    // takes its name.
    const resumed = await Promise.all([copy('late'), copy('late')])
    expect(resumed, 'it arrives once').toMatchObject([{ target: 'IMG_1_2' }, { target: 'IMG_1_2' }])

    const original = factsOf('other')
    // This text already lies in the shoot as IMG_1_1. Without the check for a changed card, which
    // comes first, it would pass as copied.
    await writeFile(join(home, 'other/IMG_1.JPG'), 'of the late card')
    for (const folder of [undefined, unlessIn])
      expect(await copy('other', folder, original), 'the late card was put in').toMatchObject({ problem: 'cardAway' })
  } finally {
    await rm(home, { recursive: true })
  }
})

test('a photograph that lies on a network drive stays there, though its size is told late', async () => {
  await using home = await mkdtempDisposable(join(tmpdir(), 'shots-'))
  const [source, destination] = [join(home.path, 'card'), join(home.path, 'drive')]
  for (const folder of [source, destination]) {
    await mkdir(folder)
    await writeFile(join(folder, 'IMG_1.JPG'), `on the ${folder}`)
    // A file younger than a minute is never removed as empty. This old one stays only because
    // reading it finds a byte.
    await utimes(join(folder, 'IMG_1.JPG'), 0, 0)
  }
  const withoutSize = async (path: string) =>
    Object.assign(await stat(path), path.startsWith(destination) && { size: 0 })
  vi.mocked(disk.stat).mockImplementation(withoutSize as typeof stat)
  const { size, mtimeMs: written } = statOf(join(source, 'IMG_1.JPG'))!
  const shot = { source, path: 'IMG_1', destination, target: 'IMG_1', files: [{ type: 'JPG', size, written }] }
  expect(await copyShot(shot)).toMatchObject({ state: 'copied', target: 'IMG_1_1' })
  expect(await readFile(join(destination, 'IMG_1.JPG'), 'utf8')).toBe(`on the ${destination}`)
  vi.mocked(disk.stat).mockRestore()
})
