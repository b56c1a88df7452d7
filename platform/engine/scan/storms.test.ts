import { cp, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startEngine } from '../../../test/engine.ts'
import { MarkedShoot, randomFrom, writeBeside } from '../../../test/markedShoot.ts'
import { LIMIT_MS, storm } from '../../../test/storms.ts'

test.concurrent.each([
  [102, 1],
  [109, 1],
  [112, 1],
  [3, 10],
  [9, 10],
])(
  'all photographs keep their stars when another program moves many at once (storm %i)',
  async (seed, steps) => {
    const { faults, isRefused } = await storm(startEngine, seed, steps)
    expect({ faults: [...faults.values()], isRefused }).toEqual({ faults: [], isRefused: false })
  },
  LIMIT_MS,
)

test('a photograph does not get the stars of the side file that the former owner of its name left behind', async () => {
  const engine = await startEngine()
  const shoot = new MarkedShoot(engine, randomFrom(1))
  await shoot.shoot({ count: 4, sideFiles: true })
  await shoot.open()
  const at = (name: string) => join(shoot.folder, name)
  await writeBeside(shoot.folder, 'IMG_0003', { rating: '4', keywords: 'wedding' })
  await rename(at('IMG_0002.JPG'), at('aside'))
  await rename(at('IMG_0003.JPG'), at('IMG_0002.JPG'))
  await rename(at('aside'), at('IMG_0003.JPG'))
  await shoot.refresh()
  await rename(at('IMG_0003.xmp'), at('IMG_0002.xmp'))
  await shoot.refresh()
  expect([...(await shoot.faults()).values()]).toEqual([])
  await engine.end()
})

test('a photograph that gets its old name back has the stars of the side file that comes back with it', async () => {
  const engine = await startEngine()
  const shoot = new MarkedShoot(engine, randomFrom(1))
  await shoot.shoot({ count: 3, sideFiles: true })
  await shoot.open()
  const at = (name: string) => join(shoot.folder, name)
  await cp(at('IMG_0003.xmp'), at('backup'), { preserveTimestamps: true })
  await rename(at('IMG_0003.JPG'), at('other.JPG'))
  await rename(at('IMG_0003.xmp'), at('other.xmp'))
  await shoot.refresh()
  await writeFile(at('other.xmp'), (await readFile(at('backup'), 'utf8')).replace('"4"', '"5"'))
  await shoot.refresh()
  const rating = async () => (await engine.images(shoot.project)).at(-1)!.attributes.rating
  expect(await rating()).toBe(5)
  await rename(at('other.JPG'), at('IMG_0003.JPG'))
  await rm(at('other.xmp'))
  await rename(at('backup'), at('IMG_0003.xmp'))
  await shoot.refresh()
  expect(await rating()).toBe(4)
  await engine.end()
})
