/*
 * Draws pictures with a known tilt and checks that levelCropOf finds it, but leaves level pictures
 * and pure noise alone. It also checks that turnedCrop returns a crop that cannot grow any
 * further.
 */
import sharp from 'sharp'
import { expect, test } from 'vitest'
import type { Crop } from '../contract.ts'
import { fits, isCrop } from '../crops.ts'
import { levelCropOf, turnedCrop } from './level.ts'

/** A house with many windows, tilted clockwise. */
function house(tilt: number): Promise<Buffer> {
  // Ten columns and six rows begin outside the picture, at -60 and -40, so that windows still
  // reach the edges after turning.
  const windows = Array.from({ length: 60 }, (_, at) => {
    const [x, y] = [(at % 10) * 60 - 60, Math.floor(at / 10) * 70 - 40]
    return `<rect x="${x}" y="${y}" width="36" height="44" fill="#234"/>`
  })
  const svg = `<svg width="480" height="320"><rect width="480" height="320" fill="#cba"/>
    <g transform="rotate(${tilt} 240 160)">${windows.join('')}</g></svg>`
  return sharp(Buffer.from(svg)).jpeg().toBuffer()
}

test.each([3, -2])('a tilt of %s degrees is corrected', async tilt => {
  const crop = await levelCropOf(await house(tilt))
  expect(Math.abs(crop!.angle - tilt)).toBeLessThan(0.4)
})
test('level photographs stay as they are, and so do those without lines', async () => {
  expect(await levelCropOf(await house(0))).toBeUndefined()
  // Noise has strong edges, but they share no direction.
  const noise = { type: 'gaussian' as const, mean: 128, sigma: 60 }
  const grass = sharp({ create: { width: 480, height: 320, channels: 3, background: '#555', noise } })
  expect(await levelCropOf(await grass.jpeg().toBuffer())).toBeUndefined()
})

test.each([
  { width: 3000, height: 2000 },
  { width: 2000, height: 3000 },
])('a turned crop is the largest that fits into the photograph: %o', size => {
  for (const angle of [5, -5]) {
    const crop = turnedCrop(angle, size)
    // Moves each edge away from the centre by a factor: with 1.03, an edge at 0.9 goes to 0.912.
    const grown = (by: number): Crop => {
      const edge = (at: number) => 0.5 + (at - 0.5) * by
      return { left: edge(crop.left), top: edge(crop.top), right: edge(crop.right), bottom: edge(crop.bottom), angle }
    }
    // The crop itself must pass both checks, and one that is 3% larger must fail at least one.
    expect([1, 1.03].map(by => isCrop(grown(by)) && fits(grown(by), size))).toEqual([true, false])
  }
})
