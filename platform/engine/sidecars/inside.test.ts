import { copyFile, cp, mkdir, readdir, readFile } from 'node:fs/promises'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { isCopy } from '../../files.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

const at = (name: string) => `${engine.photographs}/${name}`
const photograph = (name: string) => new URL(`../../../test/photographs/${name}`, import.meta.url)

test('copies for other programs tell their stars themselves, show the same picture, and are known again', async () => {
  await mkdir(at('shoot'))
  const files = { 'A.JPG': 'bowl.jpg', 'B.HEIC': 'phone.heic', 'C.DNG': 'raw/head.dng', 'D.JPG': 'hills.jpg' }
  for (const [name, from] of Object.entries(files)) await copyFile(photograph(from), at(`shoot/${name}`))
  const { id: project } = await engine.openProject(at('shoot'))
  await engine.scanned(project)
  const images = await engine.images(project)
  const data = images.slice(0, 3).map(({ id }) => {
    const attributes = { rating: '4', color: 'Green' as const, tagged: true, rotation: 6 }
    return { type: 'metadata' as const, id, attributes }
  })
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data } })
  const write = async (folder: string, for_others: boolean) => {
    const data = images.map(({ id }, at_) => {
      const path = at(`${folder}/${Object.keys(files)[at_]}`)
      return { type: 'asset' as const, id, attributes: { path } }
    })
    const { status, body } = await engine.ask('writeSideFiles', { body: { data, meta: { for_others } } })
    return [status, body.meta?.beside.length]
  }
  await cp(at('shoot'), at('copies'), { recursive: true, preserveTimestamps: true })
  expect(await write('copies', true)).toEqual([200, 0])
  expect(await write('copies', false), 'as they are handed over').toEqual([200, 0])

  for (const name of Object.keys(files).slice(0, 3)) {
    const tags = String(await exiftool(['-json', '-n', '-Rating', '-Label', '-Pick', at(`copies/${name}`)]))
    expect([name, JSON.parse(tags)[0]]).toMatchObject([name, { Rating: 4, Label: 'Green', Pick: 1 }])
  }
  const pixelsOf = async (file: string) =>
    await sharp(await readFile(file), { autoOrient: false })
      .raw()
      .toBuffer()
  expect((await pixelsOf(at('copies/A.JPG'))).equals(await pixelsOf(at('shoot/A.JPG')))).toBe(true)
  expect((await sharp(at('copies/A.JPG')).metadata()).orientation).toBe(6)
  const areKnown = ['A.JPG', 'B.HEIC', 'D.JPG'].map(name => isCopy(at(`shoot/${name}`), at(`copies/${name}`)))
  expect(await Promise.all(areKnown)).toEqual([true, true, true])
  expect(await isCopy(at('shoot/D.JPG'), at('copies/A.JPG'))).toBe(false)
  expect(await readFile(at('copies/D.JPG')), 'nothing was decided').toEqual(await readFile(at('shoot/D.JPG')))

  expect(await write('shoot', false), 'the shoot itself is never written').toEqual([200, 3])
  for (const [name, from] of Object.entries(files))
    expect((await readFile(at(`shoot/${name}`))).equals(await readFile(photograph(from)))).toBe(true)
  expect((await readdir(at('copies'))).sort()).toEqual(['A.JPG', 'A.xmp', 'B.HEIC', 'B.xmp', 'C.DNG', 'C.xmp', 'D.JPG'])
})
