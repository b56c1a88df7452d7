import sharp from 'sharp'
import { expect, test } from 'vitest'
import { decodeSrgb, encodeSrgb } from '../pictures/find/lightSeen.ts'
import type { Colour } from './colour.ts'
import { profileOfJpeg, withProfile } from './jpeg.ts'
import { toLinearSrgb } from './profile.ts'

test('a photograph in another colour space keeps its colours when its profile is replaced', async () => {
  const colour = { r: 200, g: 90, b: 50 }
  const jpeg = await sharp({ create: { width: 16, height: 16, channels: 3, background: colour } })
    .withIccProfile('p3')
    .jpeg({ quality: 100, chromaSubsampling: '4:4:4' })
    .toBuffer()
  const own = profileOfJpeg(jpeg)
  const stored = [...(await sharp(jpeg, { ignoreIcc: true }).raw().toBuffer()).subarray(0, 3)]
  const meant = toLinearSrgb(own)(stored.map(value => value / 255) as Colour).map(light => encodeSrgb(light) * 255)
  expect(Math.abs(stored[0]! - colour.r)).toBeGreaterThan(5) // otherwise this would test nothing
  for (const [at, value] of Object.values(colour).entries()) expect(Math.abs(meant[at]! - value)).toBeLessThan(4)
  expect(toLinearSrgb(Buffer.from('nonsense'))([0.5, 0.5, 0.5])[0]).toBeCloseTo(decodeSrgb(0.5))

  const withGap = Buffer.concat([jpeg.subarray(0, 2), Buffer.alloc(9), jpeg.subarray(2)])
  for (const before of [jpeg, withGap]) {
    const changed = withProfile(before, Buffer.alloc(99, 'x'))
    expect(profileOfJpeg(changed)).toEqual(Buffer.alloc(99, 'x'))
    expect(changed.length).toBe(before.length - own.length + 99)
  }
})
