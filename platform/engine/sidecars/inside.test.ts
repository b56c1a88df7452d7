import { randomBytes } from 'node:crypto'
import { copyFile, cp, mkdir, readdir, readFile, rename, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { basename } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { cameraFiles } from '../../../test/cameraFiles.ts'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { isCopy } from '../../copies.ts'
import type { MetadataPatch } from '../contract.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

const at = (name: string) => `${engine.photographs}/${name}`
const photograph = (name: string) => new URL(`../../../test/photographs/${name}`, import.meta.url)

test('copies for other programs contain their stars, show the same picture, and are recognised as copies', async () => {
  await mkdir(at('shoot'))
  const files = {
    'A.JPG': 'bowl.jpg',
    'B.HEIC': 'phone.heic',
    'C.DNG': 'raw/head.dng',
    'CloudA.HEIC': 'sunset.jpg',
    'CloudB.DNG': 'stream.jpg',
    'D.JPG': 'hills.jpg',
  }
  for (const [name, from] of Object.entries(files)) await copyFile(photograph(from), at(`shoot/${name}`))
  const { id: project } = await engine.openProject(at('shoot'))
  await engine.scanned(project)
  const images = await engine.images(project)
  const data = images.slice(0, -1).map(({ id }) => {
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

  for (const name of Object.keys(files).slice(0, -1)) {
    const tags = String(await exiftool(['-json', '-n', '-Rating', '-Label', '-Pick', at(`copies/${name}`)]))
    expect([name, JSON.parse(tags)[0]]).toMatchObject([name, { Rating: 4, Label: 'Green', Pick: 1 }])
  }
  const pixelsOf = async (file: string) =>
    await sharp(await readFile(file), { autoOrient: false })
      .raw()
      .toBuffer()
  expect((await pixelsOf(at('copies/A.JPG'))).equals(await pixelsOf(at('shoot/A.JPG')))).toBe(true)
  expect((await sharp(at('copies/A.JPG')).metadata()).orientation).toBe(6)
  const areKnown = ['A.JPG', 'B.HEIC', 'CloudA.HEIC', 'CloudB.DNG', 'D.JPG'].map(name =>
    isCopy(at(`shoot/${name}`), at(`copies/${name}`)),
  )
  expect(await Promise.all(areKnown)).toEqual([true, true, true, true, true])
  expect(await isCopy(at('shoot/D.JPG'), at('copies/A.JPG'))).toBe(false)
  expect(await readFile(at('copies/D.JPG')), 'nothing was decided').toEqual(await readFile(at('shoot/D.JPG')))

  expect(await write('shoot', false), 'the shoot itself is never written').toEqual([200, 5])
  for (const [name, from] of Object.entries(files))
    expect((await readFile(at(`shoot/${name}`))).equals(await readFile(photograph(from)))).toBe(true)
  const sideFiles = ['A', 'B', 'C', 'CloudA', 'CloudB'].map(name => `${name}.xmp`)
  expect((await readdir(at('copies'))).sort()).toEqual([...Object.keys(files), ...sideFiles].sort())

  const { atime, mtime } = await stat(at('copies/A.JPG'))
  await copyFile(at('copies/D.JPG'), at('copies/A.JPG'))
  await utimes(at('copies/A.JPG'), atime, mtime)
  expect(await isCopy(at('shoot/A.JPG'), at('copies/A.JPG')), 'another one of a burst has its name').toBe(false)
})

test('copies of a RAW file and its JPEG from two folders share the latest decisions, however often they are handed over', async () => {
  const shot = { capturedAt: Date.UTC(2026, 4, 1, 12), orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
  const picture = await readFile(photograph('hills.jpg'))
  await engine.write({ 'apart/JPEG/A.JPG': jpegFile(picture, shot), 'apart/RAW/A.DNG': rawFile(picture, shot) })
  const { id: project } = await engine.openProject(at('apart'))
  await engine.scanned(project)
  const images = await engine.images(project)
  const [jpeg, raw] = ['JPEG/A', 'RAW/A'].map(
    name => images.find(({ attributes }) => attributes.path.endsWith(name))!.id,
  )
  const decisions: [string, MetadataPatch][] = [
    [raw!, { rating: '5', color: 'Green' }],
    [jpeg!, { rating: '1' }],
    [raw!, { tagged: true, rotation: 6, crop: { left: 0.1, top: 0.1, right: 0.9, bottom: 0.9, angle: 0 } }],
  ]
  for (const [id, attributes] of decisions)
    await engine.ask('bulkUpdateMetadata', {
      params: { project },
      body: { data: [{ type: 'metadata', id, attributes }] },
    })
  const copies = { [jpeg!]: 'JPEG/A.JPG', [raw!]: 'RAW/A.DNG' }
  const placeOf = (name: string) => at(`together/${basename(name)}`)
  for (const name of Object.values(copies)) await cp(at(`apart/${name}`), placeOf(name), { preserveTimestamps: true })
  const data = Object.entries(copies).map(([id, name]) => ({
    type: 'asset' as const,
    id,
    attributes: { path: placeOf(name) },
  }))
  for (const time of ['first', 'second']) {
    await engine.ask('writeSideFiles', { body: { data, meta: { for_others: true } } })
    const ofRaw = { HasCrop: true, Orientation: 6 }
    for (const [name, fitting] of Object.entries({ 'A.JPG': { Orientation: 1 }, 'A.DNG': ofRaw, 'A.xmp': ofRaw })) {
      const tags = ['-Rating', '-Label', '-Pick', '-HasCrop', '-Orientation']
      const [{ SourceFile: _, ...told }] = JSON.parse(
        String(await exiftool(['-json', '-n', ...tags, at(`together/${name}`)])),
      )
      expect([time, name, told]).toEqual([time, name, { Rating: 1, Label: 'Green', Pick: 1, ...fitting }])
    }
    const areKnown = Object.values(copies).map(name => isCopy(at(`apart/${name}`), placeOf(name)))
    expect(await Promise.all(areKnown)).toEqual([true, true])
  }
  await rename(placeOf('A.JPG'), placeOf('a.JPG'))
  data[0]!.attributes.path = placeOf('a.JPG')
  await engine.ask('writeSideFiles', { body: { data, meta: { for_others: true } } })
  const [ofDng] = JSON.parse(String(await exiftool(['-json', '-Rating', placeOf('A.DNG')])))
  expect(ofDng.Rating, 'on many disks, letter case makes no difference').toBe(1)
})

test('copies that are handed over again contain the current decisions, and so does the JPEG of a RAW file', async () => {
  const files = { 'A.JPG': 'bowl.jpg', 'B.NEF': 'raw/head.nef', 'B.JPG': 'hills.jpg', 'C.DNG': 'raw/head.dng' }
  await mkdir(at('again'))
  for (const [name, from] of Object.entries(files)) await copyFile(photograph(from), at(`again/${name}`))
  await writeFile(at('again/C.DNG'), cameraFiles.DNG!(randomBytes(20_000), await readFile(photograph('bowl.jpg'))))
  const { id: project } = await engine.openProject(at('again'))
  await engine.scanned(project)
  const images = await engine.images(project)
  await cp(at('again'), at('given'), { recursive: true, preserveTimestamps: true })
  const names = ['A.JPG', 'B.NEF', 'C.DNG']
  const decideAndWrite = async (decided: MetadataPatch, times: (string | undefined)[] = [], expectedStatus = 200) => {
    const changes = images.map(({ id }, at_) => {
      const attributes = { ...decided, capture_time: times[at_] }
      return { type: 'metadata' as const, id, attributes }
    })
    await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: changes } })
    const data = images.map(({ id }, at_) => {
      const others = names[at_] === 'B.NEF' ? [at('given/B.JPG')] : undefined
      return { type: 'asset' as const, id, attributes: { path: at(`given/${names[at_]}`), others } }
    })
    const { status, body } = await engine.ask('writeSideFiles', { body: { data, meta: { for_others: true } } })
    expect([status, body.meta?.beside]).toEqual([expectedStatus, []])
    const tags = ['Rating', 'Label', 'Pick', 'Good', 'HasCrop', 'CropLeft', 'Orientation', 'DateTimeOriginal']
    const files = ['A.JPG', 'B.JPG', 'C.DNG'].map(name => at(`given/${name}`))
    const told = JSON.parse(String(await exiftool(['-json', '-n', ...tags.map(tag => `-${tag}`), ...files])))
    return told.map(({ SourceFile: _, ...tags }: Record<string, unknown>) => tags)
  }
  const crop = { left: 0.1, top: 0.1, right: 0.9, bottom: 0.9, angle: 0 }
  const corrected = '2026-07-01T10:20:30.00+00:00'
  const all = { rating: '4', color: 'Green' as const, tagged: true, hide: false, crop, rotation: 6 }
  const shown = { Rating: 4, Label: 'Green', Pick: 1, Good: true, HasCrop: true, CropLeft: 0.1, Orientation: 6 }
  const inAll = { ...shown, DateTimeOriginal: '2026:07:01 10:20:30' }
  expect(await decideAndWrite(all, [corrected, corrected, corrected])).toEqual([inAll, inAll, inAll])

  const former = [corrected, ...images.slice(1).map(({ attributes }) => attributes.capture_time)]
  const none = { rating: '0', color: '' as const, tagged: false, hide: false, crop: null, rotation: 1 }
  const left = { Rating: 0, Pick: 0, HasCrop: false, Orientation: 1 }
  const now = ['2026:07:01 10:20:30', '2004:06:09 16:02:35', '2005:08:03 18:59:18']
  await rm(at('given/A.xmp')) // somebody has tidied up
  const expected = now.map(DateTimeOriginal => ({ ...left, DateTimeOriginal }))
  expect(await decideAndWrite(none, former)).toEqual(expected)
  expect(await decideAndWrite({}), 'the third time').toEqual(expected)
  const level = ['-XMP-crs:HasCrop=True', '-XMP-crs:CropLeft=0.02', '-XMP-crs:CropAngle=1']
  await exiftool(['-q', '-overwrite_original', ...level, at('given/B.xmp')])
  expect(await decideAndWrite({}), 'the RAW file was made level, not the JPEG').toEqual(expected)
  await rename(at('given/B.JPG'), at('B.JPG'))
  const others = await decideAndWrite({ rating: '3' }, [], 207)
  expect(others, 'another program has moved a copy away').toMatchObject([{ Rating: 3 }, { Rating: 3 }])
  await rename(at('B.JPG'), at('given/B.JPG'))

  const haveArrived = () =>
    Promise.all(Object.keys(files).map(name => isCopy(at(`again/${name}`), at(`given/${name}`))))
  expect(await haveArrived()).toEqual([true, true, true, true])
  await rm(at('given/C.xmp'))
  expect(await haveArrived(), 'without its side file').toEqual([true, true, true, true])
  const originals = ['A.JPG', 'B.NEF', 'B.JPG'].map(name => at(`again/${name}`))
  await exiftool(['-q', '-m', '-P', '-overwrite_original', '-XMP-dc:Subject=bride', ...originals])
  expect(await haveArrived(), 'keywords written since, without a new time').toEqual([false, false, false, true])
  await exiftool(['-q', '-m', '-overwrite_original', '-XMP-dc:Subject=bride', at('given/C.DNG')])
  expect((await haveArrived())[3], 'somebody has worked on a copy: another one goes beside it').toBe(false)
})

test('the copy of a cropped portrait stays as another program has turned it', async () => {
  const shot = { capturedAt: Date.UTC(2026, 4, 1, 12), orientation: 6, camera: 'Camera', serial: '1', lens: '35mm' }
  await engine.write({ 'held/A.JPG': jpegFile(await readFile(photograph('sunset.jpg')), shot) })
  const { id: project } = await engine.openProject(at('held'))
  await engine.scanned(project)
  const [image] = await engine.images(project)
  await cp(at('held'), at('turned'), { recursive: true, preserveTimestamps: true })
  const decideAndWrite = async (attributes: MetadataPatch) => {
    const data = [{ type: 'metadata' as const, id: image!.id, attributes }]
    await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data } })
    const copy = { type: 'asset' as const, id: image!.id, attributes: { path: at('turned/A.JPG') } }
    await engine.ask('writeSideFiles', { body: { data: [copy], meta: { for_others: true } } })
  }
  await decideAndWrite({ crop: { left: 0.1, top: 0.1, right: 0.9, bottom: 0.9, angle: 0 } })
  await exiftool(['-q', '-overwrite_original', '-n', '-Orientation=8', at('turned/A.JPG')])
  await decideAndWrite({ rating: '4' })
  const told = await exiftool(['-json', '-n', '-Rating', '-Orientation', at('turned/A.JPG')])
  expect(JSON.parse(String(told))).toMatchObject([{ Rating: 4, Orientation: 8 }])
})
