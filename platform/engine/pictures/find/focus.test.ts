import { join } from 'node:path'
import sharp, { type Sharp } from 'sharp'
import { expect, test } from 'vitest'
import { focusOf, measureCells } from './focus.ts'

test('tells blurred photographs from sharp ones, in spite of noise', async () => {
  const photograph = sharp(join(import.meta.dirname, '../../../../test/photographs/people-3.jpg')).greyscale()
  const { width, height } = await photograph.metadata()
  const focus = async (blur: number, noise: number) => {
    const data = await (blur ? photograph.clone().blur(blur) : photograph.clone()).raw().toBuffer()
    let random = 1
    for (let i = 0; i < data.length; i++) {
      random = (Math.imul(random, 1664525) + 1013904223) | 0
      data[i] = Math.min(255, Math.max(0, data[i]! + Math.round((random / 2 ** 31) * noise)))
    }
    return focusOf(measureCells({ data, width, height }, { left: 0, top: 0, width, height }, width / 24))!
  }
  const [sharpOnes, blurredOnes] = [
    [await focus(0, 0), await focus(0, 8)],
    [await focus(2, 0), await focus(2, 8)],
  ]
  expect(Math.min(...sharpOnes)).toBeGreaterThan(Math.max(...blurredOnes) + 0.2)
})

test('a shaken photograph is not sharp, though its edges along the movement are', async () => {
  const photograph = sharp(join(import.meta.dirname, '../../../../test/photographs/people-3.jpg')).greyscale()
  const { width, height } = await photograph.metadata()
  const focus = async (picture: Sharp) =>
    focusOf(
      measureCells(
        { data: await picture.raw().toBuffer(), width, height },
        { left: 0, top: 0, width, height },
        width / 24,
      ),
    )!
  const length = 11
  const across = Array.from({ length: length * length }, (_, at) => Number(Math.floor(at / length) === 5))
  const shaken = photograph.clone().convolve({ width: length, height: length, kernel: across })
  expect(await focus(shaken)).toBeLessThan(0.7 * (await focus(photograph.clone())))
})
