/*
 * Scores one real photograph after spoiling it with blur, noise or a sideways smear. Each variant
 * becomes grey bytes, is measured whole in cells a 24th of its width, and ends as one number. The
 * numbers are compared with each other, not with fixed scores.
 */
import { join } from 'node:path'
import sharp, { type Sharp } from 'sharp'
import { describe, expect, test } from 'vitest'
import { focusOf, measureCells } from './focus.ts'

test('tells blurred photographs from sharp ones, in spite of noise', async () => {
  const photograph = sharp(join(import.meta.dirname, '../../../../test/photographs/people-3.jpg')).greyscale()
  const { width, height } = await photograph.metadata()
  const focus = async (blur: number, noise: number) => {
    const data = await (blur ? photograph.clone().blur(blur) : photograph.clone()).raw().toBuffer()
    // Restarting from the same seed gives each variant the same noise, within 8 grey levels for a
    // `noise` of 8.
    let random = 1
    for (let i = 0; i < data.length; i++) {
      random = (Math.imul(random, 1664525) + 1013904223) | 0
      // Bytes wrap round: without the limits, 250 + 8 would be stored as 2.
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

describe('the more a photograph is spoiled, the lower is its focus', () => {
  const photograph = sharp(join(import.meta.dirname, '../../../../test/photographs/people-3.jpg')).greyscale()
  const focus = async (picture: Sharp) => {
    const { data, info } = await picture.raw().toBuffer({ resolveWithObject: true })
    const { width, height } = info
    return focusOf(measureCells({ data, width, height }, { left: 0, top: 0, width, height }, width / 24))!
  }
  const shake = (length: number) => {
    // Ones fill only the middle row, places 55 to 65 for a length of 11, so pixels mix sideways.
    const across = Array.from({ length: length * length }, (_, at) => Number(Math.floor(at / length) === length >> 1))
    return photograph.clone().convolve({ width: length, height: length, kernel: across })
  }

  test('shaken, although edges along the movement are sharp', async () => {
    const [sharpOne, little, far] = [await focus(photograph.clone()), await focus(shake(11)), await focus(shake(61))]
    // Edges along the smear stay sharp, but `focusOf` caps the result at 1.5 times the weakest
    // direction.
    expect(little).toBeLessThan(0.7 * sharpOne)
    expect(far).toBeLessThan(little)
  })

  test('out of focus, even where nothing is left to see', async () => {
    const [little, far] = [await focus(photograph.clone().blur(3)), await focus(photograph.clone().blur(20))]
    // Null would mean that no cell has a detail above 2.
    expect(far).not.toBeNull()
    expect(far).toBeLessThan(little)
  })
})
