import { expect, test } from 'vitest'
import { lightOf, tonesOf } from './light.ts'

/** Measures a face that fills the picture: its shadows, skin and highlights, exposed by so many stops more or less. */
function faceWith(skin: number, stops: number): number {
  const [width, height] = [96, 96]
  const shades = [0.3 * skin, skin, 1.6 * skin]
  const data = Uint8Array.from({ length: width * height }, (_, at) => {
    const light = shades[Math.floor((3 * at) / (width * height))]! * 2 ** stops
    return 255 * Math.min(1, light) ** (1 / 2.2)
  })
  return lightOf({ data, width, height }, [{ left: 0, top: 0, right: 1, bottom: 1, main: 1 }])
}

test.each([
  ['light', 0.45],
  ['dark', 0.2],
])('a well exposed face is closer to the usual light than one that is two stops off: %s skin', (_, skin) => {
  const off = [-2, 0, 2].map(stops => Math.abs(faceWith(skin, stops)))
  expect(off[1]).toBeLessThan(Math.min(off[0]!, off[2]!) - 0.5)
})

test.each([
  ['a street', 0.02, 0.6],
  ['snow', 0.4, 0.95],
])('a well exposed picture shows more tones than one that is two stops off: %s', (_, darkest, brightest) => {
  const [width, height] = [96, 96]
  const tones = [-2, 0, 2].map(stops => {
    const light = (at: number) => (darkest + ((brightest - darkest) * at) / (width * height)) * 2 ** stops
    const data = Uint8Array.from({ length: width * height }, (_, at) => 255 * Math.min(1, light(at)) ** (1 / 2.2))
    return tonesOf({ data, width, height })
  })
  expect(tones[1]).toBeGreaterThan(Math.max(tones[0]!, tones[2]!) + 0.3)
})
