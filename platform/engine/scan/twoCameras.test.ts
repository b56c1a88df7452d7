import { copyFile, mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { cameraFiles } from '../../../test/cameraFiles.ts'
import { photograph, type RunningEngine, startEngine } from '../../../test/engine.ts'
import { openQuickEngine } from '../../../test/quickEngine.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

const hour = 3_600_000
const shot = { capturedAt: Date.UTC(2026, 4, 16, 13), orientation: 1, camera: 'Camera', serial: '0012', lens: '35mm' }
const apart = [
  { types: ['JPG'], rating: 0, shows: 'the JPEG' },
  { types: ['NEF', 'xmp'], rating: 4, shows: 'the RAW file' },
]

test.each([
  ['from another model is another photograph', { camera: 'Phone', capturedAt: shot.capturedAt + hour }, apart],
  ['from a second body is another photograph', { serial: '13', capturedAt: shot.capturedAt + hour }, apart],
  [
    'from a second body with letters in its number is another photograph, too',
    { serial: 'bffe0000aa0d', capturedAt: shot.capturedAt + hour },
    apart,
  ],
  [
    'of the same camera stays with it, even if the clock was corrected in only one of them',
    { serial: '12', capturedAt: shot.capturedAt + hour }, // as programs write it
    [{ types: ['JPG', 'NEF', 'xmp'], rating: 4, shows: 'the RAW file' }], // the JPEG has another frame
  ],
])('a JPEG with the name of a RAW file %s', async (name, other, expected) => {
  const folder = join(engine.photographs, name)
  const at = (type: string) => join(folder, `IMG_0001.${type}`)
  await mkdir(folder)
  await writeFile(at('NEF'), rawFile(await photograph({ width: 600, height: 400 }), shot))
  const writeJpeg = async () =>
    writeFile(at('JPG'), jpegFile(await photograph({ width: 400, height: 600 }), { ...shot, ...other }))
  await writeJpeg()
  const description = '<rdf:Description xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="4"/>'
  await writeFile(
    at('xmp'),
    `<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">${description}</rdf:RDF>`,
  )
  const { id } = await engine.openProject(folder)
  const { attributes } = await engine.scanned(id)
  expect(attributes.asset_count).toBe(expected.length)

  const look = async () => {
    const images = (await engine.images(id)).map(async ({ id: image, attributes: { file_types: types, rating } }) => {
      const preview = await engine.fetch(`/projects/${id}/assets/${image}/preview`)
      const { width, height } = await sharp(Buffer.from(await preview.arrayBuffer())).metadata()
      return { id: image, types, rating, shows: width > height ? 'the RAW file' : 'the JPEG' }
    })
    return (await Promise.all(images)).sort((one, other) => (`${one.types}` < `${other.types}` ? -1 : 1))
  }
  const found = await look()
  expect(found).toMatchObject(expected)
  await writeJpeg() // as after editing
  await engine.ask('rescanProject', { params: { project: id } })
  await engine.scanned(id)
  expect(await look()).toEqual(found)

  const [first, ...others] = found
  await engine.ask('deleteAssets', { query: { _trash: true }, body: { data: [{ type: 'asset', id: first!.id }] } })
  expect(await readdir(folder)).toEqual(others.flatMap(({ types }) => types.map(type => `IMG_0001.${type}`)))
  expect(await look()).toEqual(others)
})

test.each([
  ['from a second body is no reject', '13', null],
  ['stays one if it was only retouched', '12', 1], // as programs write it
  ['stays one if the program writes a word instead of the number', 'Unknown', 1],
])('a photograph that has the name and the second of a reject %s', async (_, serial, hide) => {
  const home = await mkdtemp(join(tmpdir(), 'cameras-'))
  const { folder, look, decide, images, close } = openQuickEngine(home)
  const write = async (name: string, more = {}) =>
    writeFile(join(folder, name), jpegFile(await photograph(), { ...shot, ...more }))
  await write('13.00.00.JPG')
  await write('14.00.00.JPG', { capturedAt: shot.capturedAt + hour })
  await look(true)
  await decide(['13.00.00.JPG'], { hide: true })
  await write('13.00.00.JPG', { serial })
  await look(true)
  expect(images()).toMatchObject([{ hide }, { hide: null }])
  close()
  await rm(home, { recursive: true })
})

test('a converted photograph has the stars of its original, whose number only the maker notes tell', async () => {
  const home = await mkdtemp(join(tmpdir(), 'cameras-'))
  const { folder, look, decide, images, close } = openQuickEngine(home)
  const picture = await photograph()
  await writeFile(join(folder, 'P1.RW2'), cameraFiles.RW2!(picture, picture))
  await look(true)
  await decide(['P1.RW2'], { rating: '4' })
  const camera = { ...shot, camera: 'DMC-LX3', serial: 'F350807010058', capturedAt: Date.UTC(2008, 7, 6, 15, 21, 56) }
  await mkdir(join(folder, 'DNG'))
  await writeFile(join(folder, 'DNG/P1.DNG'), rawFile(picture, camera))
  await rm(join(folder, 'P1.RW2'))
  await look(true)
  expect(images()).toMatchObject([{ path: 'DNG/P1', rating: 4 }])
  close()
  await rm(home, { recursive: true })
})

test.each([
  ['are two photographs if their exposures differ', '1/60', '1/250', [['HEIC'], ['JPG']]],
  ['are one if only the clock was corrected in one of them', '1/250', '1/250', [['HEIC', 'JPG']]],
  ['are one if a program has also rounded the exposure', '1/3', '0.3', [['HEIC', 'JPG']]],
])('a HEIC file and a JPEG of the same name and model %s', async (_, shutter, shutterOfJpeg, expected) => {
  const home = await mkdtemp(join(tmpdir(), 'cameras-'))
  const { folder, look, images, close } = openQuickEngine(home)
  const [heic, jpeg] = ['HEIC', 'JPG'].map(type => join(folder, `IMG_0012.${type}`))
  await copyFile(new URL('../../../test/photographs/phone.heic', import.meta.url), heic!)
  const exposure = [`-ExposureTime=${shutter}`, '-FNumber=2.8', '-ISO=800', '-FocalLength=50']
  await exiftool(['-overwrite_original', '-Model=Phone', '-DateTimeOriginal=2026:05:16 12:00:00', ...exposure, heic!])
  await writeFile(jpeg!, jpegFile(await photograph(), { ...shot, camera: 'Phone', serial: '' }))
  await exiftool(['-overwrite_original', `-ExposureTime=${shutterOfJpeg}`, jpeg!])
  const types = () =>
    images()
      .map(({ types }) => JSON.parse(types))
      .sort()
  await look(true)
  expect(types()).toEqual(expected)
  await exiftool(['-overwrite_original', '-Rating=3', jpeg!])
  await look(true)
  expect(types()).toEqual(expected)
  close()
  await rm(home, { recursive: true })
})
