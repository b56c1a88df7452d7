import '../../../../test/troubledDisks.ts'
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Database } from '../../records/database.ts'
import { statOf } from './names.ts'
import { copyShot } from './shots.ts'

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
    const resumed = await Promise.all([copy('late'), copy('late')])
    expect(resumed, 'it arrives once').toMatchObject([{ target: 'IMG_1_2' }, { target: 'IMG_1_2' }])

    const original = factsOf('other')
    await writeFile(join(home, 'other/IMG_1.JPG'), 'of the late card')
    for (const folder of [undefined, unlessIn])
      expect(await copy('other', folder, original), 'the late card was put in').toMatchObject({ problem: 'cardAway' })
  } finally {
    await rm(home, { recursive: true })
  }
})
