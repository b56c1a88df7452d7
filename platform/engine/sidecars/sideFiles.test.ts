import { cp, readdir, readFile, stat, utimes, writeFile } from 'node:fs/promises'
import { DatabaseSync } from 'node:sqlite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { photograph, type RunningEngine, startEngine } from '../../../test/engine.ts'
import type { MetadataPatch } from '../contract.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

const at = (name: string) => `${engine.photographs}/${name}`
/** A side file as written by another program, with properties in several places. */
const edited = `\uFEFF<?xpacket begin="" id="W5M0MpCehiHzreSzNTczkc9d"?>
<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
  <rdf:Description rdf:about="" xmlns:crs="http://ns.adobe.com/camera-raw-settings/1.0/" crs:Exposure2012="+0.50">
    <crs:ToneCurvePV2012><rdf:Seq><rdf:li>0, 0</rdf:li><rdf:li>255, 255</rdf:li></rdf:Seq></crs:ToneCurvePV2012>
  </rdf:Description>
  <rdf:Description rdf:about="" xmlns:xap="http://ns.adobe.com/xap/1.0/" xap:Label="Rojo"><xap:Rating>1</xap:Rating></rdf:Description>
</rdf:RDF></x:xmpmeta>
<?xpacket end="w"?> and more`

async function openShoot(folder: string) {
  const project = (await engine.openProject(at(folder))).id
  await engine.scanned(project)
  const images = await engine.images(project)
  const idOf = (name: string) => images.find(({ attributes }) => attributes.path === at(`${folder}/${name}`))!.id
  return { project, idOf }
}
const decide = (project: string, id: string, attributes: MetadataPatch) =>
  engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: [{ type: 'metadata', id, attributes }] } })
const write = async (photographs: Record<string, string>, language = 'en') =>
  await engine.ask('writeSideFiles', {
    body: {
      data: Object.entries(photographs).map(([id, path]) => ({
        type: 'asset' as const,
        id,
        attributes: { path: at(path) },
      })),
      meta: { language },
    },
  })
const tagsOf = async (file: string) => JSON.parse(String(await exiftool(['-json', '-n', '-XMP:all', at(file)])))[0]

/** Disks store times less precisely than decisions. */
const later = () => new Date(Date.now() + 1000)

const crop = { left: 0.1, top: 0.2, right: 0.9, bottom: 0.8, angle: 0 }

test('decisions are written beside the photographs, and come back in another shoot', async () => {
  await engine.write({ 'one/A.JPG': {}, 'one/B.JPG': {}, 'one/B.XMP': edited })
  const { project, idOf } = await openShoot('one')
  const [a, b] = [idOf('A'), idOf('B')]
  const capture_time = '2026-07-01T10:20:30.00+00:00'
  await decide(project, a, { rating: '4', color: 'Red', hide: true, crop, rotation: 6, capture_time })
  await decide(project, b, { rating: '0', tagged: true })
  const photograph = await readFile(at('one/A.JPG'))
  expect((await write({ [a]: 'one/A.JPG', [b]: 'one/B.JPG' }, 'de')).status).toBe(200)

  expect(await tagsOf('one/A.xmp')).toMatchObject({
    Rating: 4,
    Label: 'Rot',
    Pick: -1,
    Orientation: 6,
    HasCrop: true,
    CropLeft: 0.1,
    CropBottom: 0.8,
    DateTimeOriginal: '2026:07:01 10:20:30',
  })
  expect(await tagsOf('one/B.XMP')).toMatchObject({
    Rating: 0,
    Label: 'Rojo',
    Pick: 1,
    Exposure2012: '+0.50',
    ToneCurvePV2012: ['0, 0', '255, 255'],
  })
  expect(await readFile(at('one/A.JPG')), 'photographs are never written').toEqual(photograph)

  const { ino } = await stat(at('one/A.xmp'))
  await write({ [a]: 'one/A.JPG' }, 'de')
  expect((await stat(at('one/A.xmp'))).ino, 'nothing new to write').toBe(ino)

  await cp(at('one'), at('two'), { recursive: true })
  const copy = await openShoot('two')
  const images = Object.fromEntries((await engine.images(copy.project)).map(({ id, attributes }) => [id, attributes]))
  expect(images[copy.idOf('A')]).toMatchObject({ rating: 4, color: 'Red', hide: true, crop, rotation: 6, capture_time })
  expect(images[copy.idOf('B')]).toMatchObject({ rating: 0, tagged: true, hide: false })
})

test('a side file that cannot be read stays as it is, and its photograph is reported', async () => {
  const files = {
    'A.JPG': {},
    'A.xmp': '<x:xmpmeta><half',
    'B.JPG': {},
    'C.JPG': {},
    'C.xmp': '',
    'D.JPG': {},
    'D.xmp': 'no',
    'E.JPG': {},
    'E.xmp': Buffer.from(edited.slice(1).replace('Rojo', 'Brücke'), 'latin1'),
  }
  await engine.write(Object.fromEntries(Object.entries(files).map(([name, file]) => [`damaged/${name}`, file])))
  const { project, idOf } = await openShoot('damaged')
  const names = ['A', 'B', 'C', 'D', 'E']
  for (const name of ['A', 'B', 'C', 'E']) await decide(project, idOf(name), { rating: '5' })
  const { status, body } = await write(Object.fromEntries(names.map(name => [idOf(name), `damaged/${name}.JPG`])))
  expect([status, body.errors?.map(({ id }) => id)]).toEqual([207, [idOf('A'), idOf('E')]])
  expect(await readFile(at('damaged/A.xmp'), 'utf8')).toBe(files['A.xmp'])
  expect(await readFile(at('damaged/E.xmp'))).toEqual(files['E.xmp'])
  expect([await tagsOf('damaged/B.xmp'), await tagsOf('damaged/C.xmp')]).toMatchObject([{ Rating: 5 }, { Rating: 5 }])
  expect(await readdir(at('damaged'))).toEqual(names.flatMap(name => [`${name}.JPG`, `${name}.xmp`]))
})

test('new side files do not count as changes of the shoot', async () => {
  await engine.write({ 'quiet/A.JPG': {}, 'quiet/B.JPG': {} })
  const { project, idOf } = await openShoot('quiet')
  await decide(project, idOf('A'), { rating: '5' })
  await write({ [idOf('A')]: 'quiet/A.JPG' })
  const before = engine.heard('asset_status_changed').length
  const scenes = engine.heard('scene_ready').length
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  expect([engine.heard('asset_status_changed').length, engine.heard('scene_ready').length]).toEqual([before, scenes])
  await writeFile(at('quiet/B.xmp'), edited)
  await engine.ask('rescanProject', { params: { project } })
  await engine.until(async () => (await engine.images(project)).find(({ attributes }) => attributes.rating === 1))
})

test('decisions from other programs are shown and kept, and the later one wins if both sides have changed', async () => {
  const sideFile = (properties: string) =>
    edited.slice(1).replace('xap:Label="Rojo"><xap:Rating>1</xap:Rating>', `${properties}>`)
  const stars = (rating: number | string, more = '') => sideFile(`xap:Rating="${rating}" ${more}`)
  const told = stars(3, 'xap:Label="Red"')
  interface Story {
    before?: string
    here?: MetadataPatch
    elsewhere?: string
    later?: MetadataPatch
    shown: object
    /** The same file beside the photograph, once that has been handed over. */
    written: object
  }
  const stories: Record<string, Story> = {
    changed: {
      before: told,
      elsewhere: stars(5, 'xap:Label="Verde"'),
      shown: { rating: 5, color: 'Green' },
      written: { Rating: 5, Label: 'Verde' },
    },
    cleared: {
      before: told,
      elsewhere: sideFile(''),
      shown: { rating: 0, color: '' },
      written: { Exposure2012: '+0.50' },
    },
    rejected: { elsewhere: stars(-1), shown: { rating: 0, hide: true }, written: { Rating: -1 } },
    taken_back: {
      before: stars(-1),
      later: { hide: false, tagged: false },
      shown: { hide: false },
      written: { Rating: 0, Pick: 0 },
    },
    other_work: {
      before: told,
      here: { rating: '4' },
      elsewhere: told.replace('+0.50', '+0.70'),
      shown: { rating: 4 },
      written: { Rating: 4, Exposure2012: '+0.70' },
    },
    later_there: {
      before: told,
      here: { rating: '4' },
      elsewhere: stars(5),
      shown: { rating: 5 },
      written: { Rating: 5 },
    },
    later_here: {
      before: told,
      elsewhere: stars(5),
      later: { rating: '1' },
      shown: { rating: 1 },
      written: { Rating: 1 },
    },
    half: { before: told, elsewhere: told.slice(0, 400), shown: { rating: 3 }, written: {} },
  }
  const names = Object.keys(stories)
  const work = async (file: string, { elsewhere, later: isDecidedLater }: Story) => {
    await writeFile(at(file), elsewhere!)
    if (!isDecidedLater) await utimes(at(file), new Date(), later())
  }
  const decided = async (project: string, idOf: (name: string) => string, when: 'here' | 'later') => {
    for (const name of names) if (stories[name]![when]) await decide(project, idOf(name), stories[name]![when])
  }
  for (const folder of ['refreshed', 'shipped']) {
    await engine.write(Object.fromEntries(names.map(name => [`${folder}/${name}.JPG`, {}])))
    for (const name of names)
      if (stories[name]!.before) await engine.write({ [`${folder}/${name}.xmp`]: stories[name]!.before! })
    const { project, idOf } = await openShoot(folder)
    await decided(project, idOf, 'here')
    for (const name of names) if (stories[name]!.elsewhere) await work(`${folder}/${name}.xmp`, stories[name]!)
    await decided(project, idOf, 'later')
    const refresh = async () => {
      await engine.ask('rescanProject', { params: { project } })
      await engine.scanned(project)
    }
    const ship = () => write(Object.fromEntries(names.map(name => [idOf(name), `${folder}/${name}.JPG`])))
    for (const step of folder === 'refreshed' ? [refresh, ship, refresh] : [ship, refresh]) await step()
    const images = new Map((await engine.images(project)).map(({ id, attributes }) => [id, attributes]))
    for (const name of names) {
      expect([folder, name, images.get(idOf(name))]).toMatchObject([folder, name, stories[name]!.shown])
      if (name !== 'half')
        expect([name, await tagsOf(`${folder}/${name}.xmp`)]).toMatchObject([name, stories[name]!.written])
    }
  }
})

test('a copy that was handed over and edited gets later decisions from here, and keeps its own', async () => {
  await engine.write({ 'wedding/A.JPG': {}, 'wedding/B.JPG': {} })
  const { project, idOf } = await openShoot('wedding')
  const [a, b] = [idOf('A'), idOf('B')]
  await cp(at('wedding'), at('keepers'), { recursive: true, preserveTimestamps: true })
  const ship = () => write({ [a]: 'keepers/A.JPG', [b]: 'keepers/B.JPG' })
  const work = async (name: string, from: string, to: string) => {
    const file = at(`keepers/${name}.xmp`)
    await writeFile(file, (await readFile(file, 'utf8')).replace(from, to))
    await utimes(file, new Date(), later())
  }
  for (const id of [a, b]) await decide(project, id, { rating: '3' })
  await ship()
  for (const id of [a, b]) await decide(project, id, { rating: '4' })
  await work(
    'A',
    '<rdf:Description',
    '<rdf:Description xmlns:dc="http://purl.org/dc/elements/1.1/" dc:format="image/jpeg"',
  )
  await work('B', 'xmp:Rating="3"', 'xmp:Rating="5"')
  await ship()
  expect([await tagsOf('keepers/A.xmp'), await tagsOf('keepers/B.xmp')]).toMatchObject([{ Rating: 4 }, { Rating: 5 }])
})

test('stars that were removed here or in another program do not come back with copies', async () => {
  await engine.write({ 'cleared/A.JPG': {}, 'cleared/A.xmp': edited, 'cleared/B.JPG': {} })
  await exiftool(['-q', '-overwrite_original', '-XMP:Rating=3', at('cleared/B.JPG')])
  const { project, idOf } = await openShoot('cleared')
  await cp(at('cleared'), at('copies'), { recursive: true, preserveTimestamps: true })
  await writeFile(at('cleared/A.xmp'), edited.replace('xap:Label="Rojo"><xap:Rating>1</xap:Rating>', '>'))
  await utimes(at('cleared/A.xmp'), new Date(), later())
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  await decide(project, idOf('B'), { rating: '0' })
  await write({ [idOf('A')]: 'copies/A.JPG', [idOf('B')]: 'copies/B.JPG' })
  const [a, b] = [await tagsOf('copies/A.xmp'), await tagsOf('copies/B.xmp')]
  expect([a.Rating, a.Label, b.Rating]).toEqual([0, undefined, 0])
})

test('decisions that were rescued from a damaged database without their times win over side files', async () => {
  for (const name of ['A', 'B']) await engine.write({ [`rescued/${name}.JPG`]: {}, [`rescued/${name}.xmp`]: edited })
  const { project, idOf } = await openShoot('rescued')
  const a = idOf('A')
  await decide(project, a, { rating: '4' })
  await decide(project, idOf('B'), { color: '' })
  await engine.kill()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  database.exec('update images set told = null, since = null, rotation = 3')
  database.close()
  await engine.start()
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  const images = (await engine.images(project)).map(({ attributes }) => attributes)
  expect(images).toMatchObject([
    { rating: 4, color: 'Red', rotation: 1 },
    { rating: 1, color: '', rotation: 1 },
  ])
  await write({ [a]: 'rescued/A.JPG' })
  expect(await tagsOf('rescued/A.xmp')).toMatchObject({ Rating: 4, Label: 'Rojo' })
})

test('a JPEG that another program has turned or cropped is not turned or cropped twice', async () => {
  const names = ['turned', 'cropped', 'keywords']
  const shot = (at: number) => ({ capturedAt: at, orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' })
  const taken = async (index: number, size = { width: 90, height: 60 }) =>
    jpegFile(await photograph(size), shot(Date.UTC(2026, 4, 1, 12, index)))
  for (const [at, name] of [...names, 'untouched'].entries())
    await engine.write({ [`twice/${name}.JPG`]: await taken(at) })
  const { project, idOf } = await openShoot('twice')
  for (const name of names) await decide(project, idOf(name), { rating: '3', rotation: 6, crop })
  await write(Object.fromEntries(names.map(name => [idOf(name), `twice/${name}.JPG`])))
  const former = await readFile(at('twice/keywords.JPG'))
  await engine.write({
    'twice/turned.JPG': await taken(0, { width: 60, height: 90 }),
    'twice/cropped.JPG': await taken(1, { width: 80, height: 60 }),
    'twice/keywords.JPG': Buffer.concat([former, Buffer.from('keywords')]),
  })
  const look = async () => {
    await engine.ask('rescanProject', { params: { project } })
    await engine.scanned(project)
    const images = await engine.images(project)
    return names.map(name => images.find(({ id }) => id === idOf(name))!.attributes)
  }
  const expected = [
    { rating: 3, rotation: 1, crop: null },
    { rating: 3, rotation: 1, crop: null },
    { rating: 3, rotation: 6, crop },
  ]
  expect(await look()).toMatchObject(expected)
  await write(Object.fromEntries(names.map(name => [idOf(name), `twice/${name}.JPG`])))
  expect(await tagsOf('twice/turned.xmp')).toMatchObject({ Orientation: 1, HasCrop: false })
  expect(await look()).toMatchObject(expected)
})

test('the crop of a portrait comes with its picture, which turns nothing once that is saved upright', async () => {
  const shot = { capturedAt: Date.UTC(2026, 4, 1, 12), orientation: 6, camera: 'Camera', serial: '1', lens: '35mm' }
  await engine.write({ 'portrait/A.JPG': jpegFile(await photograph({ width: 90, height: 60 }), shot) })
  const { project, idOf } = await openShoot('portrait')
  const a = idOf('A')
  await decide(project, a, { crop })
  await write({ [a]: 'portrait/A.JPG' })
  const picture = { ImageWidth: 90, ImageHeight: 60, Orientation: 6 }
  expect(await tagsOf('portrait/A.xmp')).toMatchObject({ HasCrop: true, ...picture })

  const upright = await photograph({ width: 60, height: 90 })
  await engine.write({ 'portrait/A.JPG': jpegFile(upright, { ...shot, orientation: 1 }) })
  await utimes(at('portrait/A.JPG'), new Date(), new Date(shot.capturedAt)) // some programs keep the time
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  expect((await engine.images(project))[0]!.attributes.rotation).toBe(1)
  await decide(project, a, { crop: null })
  await write({ [a]: 'portrait/A.JPG' })
  expect((await tagsOf('portrait/A.xmp')).Orientation, 'darktable would turn it').toBeUndefined()
})

test('stars that another program writes into a JPEG replace older ones in its side file', async () => {
  await engine.write({ 'inside/A.JPG': {}, 'inside/A.xmp': edited, 'inside/B.JPG': {} })
  const { project, idOf } = await openShoot('inside')
  await exiftool(['-q', '-overwrite_original', '-XMP:Rating=5', at('inside/A.JPG')])
  await utimes(at('inside/A.JPG'), new Date(), new Date(Date.now() + 120_000))
  const ratings = async (project: string) =>
    (await engine.images(project)).map(({ attributes }) => attributes.rating).sort()
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  expect(await ratings(project)).toEqual([0, 5])
  await cp(at('inside'), at('inside too'), { recursive: true, preserveTimestamps: true })
  expect(await ratings((await openShoot('inside too')).project)).toEqual([0, 5])
  await write({ [idOf('A')]: 'inside/A.JPG' })
  expect(await tagsOf('inside/A.xmp')).toMatchObject({ Rating: 5, Label: 'Rojo' })
})

test('a JPEG that shares its name with the RAW file of another photograph leaves it the side file', async () => {
  const shot = { capturedAt: Date.UTC(2026, 4, 1, 12), orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
  const onPhone = { ...shot, camera: 'Phone', capturedAt: shot.capturedAt + 3_600_000 }
  const [raw, jpeg] = [rawFile(await photograph(), shot), jpegFile(await photograph(), onPhone)]
  await engine.write({ 'phone/A.NEF': raw, 'phone/A.JPG': jpeg })
  const { project } = await openShoot('phone')
  const images = await engine.images(project)
  const [a, b] = ['NEF', 'JPG'].map(type => images.find(({ attributes }) => attributes.file_types.includes(type))!.id)
  const both = [`${a}:phone/A.NEF`, `${b}:phone/A.JPG`].map(file => file.split(':'))
  await decide(project, a!, { rating: '5' })
  expect((await write(Object.fromEntries(both))).body.errors, 'nothing to tell of the JPEG').toBeUndefined()
  await decide(project, b!, { rating: '1' })
  expect((await write(Object.fromEntries(both))).body.errors).toMatchObject([{ id: b }])
  expect(await tagsOf('phone/A.xmp')).toMatchObject({ Rating: 5 })
})
