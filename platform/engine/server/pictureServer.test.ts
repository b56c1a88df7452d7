import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile, sensorFile } from '../../../test/camera.ts'
import { photograph, type RunningEngine, startEngine } from '../../../test/engine.ts'
import { pictures } from '../contract.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('the full picture is the JPEG of the photograph without an orientation, if the preview shows less', async () => {
  const pixels = await photograph({ width: 2400, height: 1600 })
  const shot = { capturedAt: 0, orientation: 6, camera: 'X', serial: '1', lens: 'Y' }
  const jpeg = jpegFile(pixels, shot)
  await engine.write({ 'A.JPG': jpeg, 'B.NEF': rawFile(jpeg, { ...shot, orientation: 8 }), 'small.JPG': {} })
  const { id } = await engine.openProject()
  await engine.scanned(id)
  const answers = (await engine.images(id)).map(image => engine.fetch(pictures.full(id, image.id)))
  const [own, embedded, small] = await Promise.all(answers)
  expect([own!, embedded!].map(({ headers }) => headers.get('rotation'))).toEqual(['6', '8'])
  for (const answer of [own!, embedded!]) {
    const given = Buffer.from(await answer.bytes())
    expect((await sharp(given).metadata()).orientation).toBeUndefined()
    expect(given.subarray(2 - pixels.length).equals(pixels.subarray(2))).toBe(true) // the pixels were not encoded again
  }
  expect(small!.status).toBe(204)
})

test('the full picture comes from the RAW file if the JPEG beside it is small', async () => {
  const shot = { capturedAt: 0, orientation: 1, camera: 'X', serial: '1', lens: 'Y' }
  const jpegOf = async (width: number) => jpegFile(await photograph({ width, height: (width * 2) / 3 }), shot)
  const [large, small] = [await jpegOf(2400), await jpegOf(600)]
  await engine.write({
    'pairs/A.JPG': small,
    'pairs/A.NEF': rawFile(large, shot),
    'pairs/B.JPG': large,
    'pairs/B.NEF': rawFile(small, shot),
  })
  const { id } = await engine.openProject(join(engine.photographs, 'pairs'))
  await engine.scanned(id)
  for (const image of await engine.images(id))
    expect((await engine.fetch(pictures.preview(id, image.id))).headers.get('original-width')).toBe('2400')
})

test('a picture is marked as damaged if the file contains only a part of it', async () => {
  const whole = await photograph({ width: 1200, height: 800 })
  await engine.write({ 'cut/A.JPG': whole.subarray(0, whole.length / 2), 'cut/B.JPG': whole })
  const { id } = await engine.openProject(join(engine.photographs, 'cut'))
  await engine.scanned(id)
  const answers = (await engine.images(id)).map(image => engine.fetch(pictures.preview(id, image.id)))
  expect((await Promise.all(answers)).map(({ headers }) => headers.get('damaged'))).toEqual(['true', null])
})

test('RAW files with a small picture get a sharp one after the scan, unless they cannot be developed', async () => {
  const size = { width: 1800, height: 1200 }
  const photograph = sharp(join(import.meta.dirname, '../../../test/photographs/people-3.jpg'))
  const pixels = await photograph.resize(size).removeAlpha().raw().toBuffer()
  const original = sharp(pixels, { raw: { ...size, channels: 3 } })
  const whole = sensorFile(pixels, size, await original.clone().resize(300).jpeg().toBuffer())
  await engine.write({ 'raw/A.DNG': whole, 'raw/B.DNG': whole.subarray(0, whole.length / 2), 'small/A.DNG': whole })
  const refused = await engine.openProject(join(engine.photographs, 'small'), { generate_previews: false })
  await engine.scanned(refused.id)
  const [later] = await engine.images(refused.id)
  const { id } = await engine.openProject(join(engine.photographs, 'raw'))
  await engine.scanned(id)
  const images = await engine.images(id)
  const made = (image: string) => engine.heard('asset_preview_generated').filter(({ data }) => data.id === image)
  await engine.until(() => images.every(image => made(image.id).length === 2))

  const wanted = await original.clone().resize(1024, 684, { fit: 'fill' }).raw().toBuffer()
  const differences = images.map(async image => {
    const preview = sharp(await (await engine.fetch(pictures.preview(id, image.id))).bytes())
    expect(await preview.metadata()).toMatchObject({ width: 2048, height: 1368 })
    const shown = await preview.resize(1024, 684).raw().toBuffer()
    return shown.reduce((sum, value, at) => sum + Math.abs(value - wanted[at]!), 0) / wanted.length
  })
  const [developed, enlarged] = await Promise.all(differences)
  expect(developed).toBeLessThan(enlarged! / 1.5)
  expect(enlarged).toBeLessThan(10)

  expect(made(later!.id)).toHaveLength(1)
  const data = { type: 'project', id: refused.id, attributes: { generate_previews: true } } as const
  await engine.ask('updateProject', { params: { project: refused.id }, body: { data } })
  await engine.until(() => made(later!.id).length === 2)
})

test('a RAW file with a small picture is developed in full size, but only for somebody who looks closely', async () => {
  const size = { width: 2400, height: 1600 }
  const seen = sharp(join(import.meta.dirname, '../../../test/photographs/people-3.jpg')).resize(size)
  const pixels = await seen
    .composite([{ input: FINE_STRIPES, tile: true }])
    .removeAlpha()
    .raw()
    .toBuffer()
  const small = sharp(pixels, { raw: { ...size, channels: 3 } }).resize(480)
  const whole = sensorFile(pixels, size, await small.jpeg().toBuffer())
  await engine.write({ 'close/A.DNG': whole, 'close/B.DNG': whole.subarray(0, whole.length / 2) })
  const { id } = await engine.openProject(join(engine.photographs, 'close'), { generate_previews: false })
  await engine.scanned(id)
  const [image, cut] = await engine.images(id)
  const ask = (of: string, query = '') => engine.fetch(pictures.full(id, of) + query)
  expect((await ask(image!.id)).status).toBe(204)
  expect((await ask(cut!.id, '?_closely=true')).status).toBe(204)

  const given = sharp(await (await ask(image!.id, '?_closely=true')).bytes())
  const shown = await given.raw().toBuffer({ resolveWithObject: true })
  expect(shown.info).toMatchObject(size)
  const differences = shown.data.reduce((sum, value, at) => sum + Math.abs(value - pixels[at]!), 0)
  expect(differences / pixels.length).toBeLessThan(10)
})
const FINE_STRIPES = Buffer.from('<svg width="6" height="6"><rect width="3" height="6" opacity="0.5"/></svg>')
