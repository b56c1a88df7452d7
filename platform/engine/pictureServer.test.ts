import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../test/camera.ts'
import { photograph, type RunningEngine, startEngine } from '../../test/engine.ts'
import { pictures } from './contract.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('a photograph is given whole and without an orientation of its own, where the preview shows less', async () => {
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
    expect(given.subarray(2 - pixels.length).equals(pixels.subarray(2))).toBe(true) // no pixel made anew
  }
  expect(small!.status).toBe(204)
})
