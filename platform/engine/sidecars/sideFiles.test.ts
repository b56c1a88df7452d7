import { cp, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import type { MetadataPatch } from '../contract.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

const at = (name: string) => `${engine.photographs}/${name}`
/** A side file as another program leaves it, with properties in several places. */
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

const crop = { left: 0.1, top: 0.2, right: 0.9, bottom: 0.8, angle: 0 }

test('what was decided lies beside the photographs, and comes back in another shoot', async () => {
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

test('a side file that cannot be read stays as it is, and its photograph is named', async () => {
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

test('new side files are no change of the shoot', async () => {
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
