import { describe, expect, test } from 'vitest'
import type { Face } from '../../assessments/model/faces.ts'
import type { ZoomState } from '../../images/viewer.ts'
import {
  facesInCrop,
  nearestPreset,
  offeredZoomPresets,
  panPositionForPoint,
  withoutMargin,
  zoomedPan,
} from './zoom.ts'

const room = { width: 1200, height: 900 }
const large = { width: 6000, height: 4000 }
const small = { width: 1000, height: 800 }
const image = { crop: null, rotation: null }
const faceAt = (xmin: number, ymin: number, size = 0.1) =>
  ({
    id: 'face',
    x: xmin,
    y: ymin,
    width: size,
    height: size,
    raw: { xmin, ymin, xmax: xmin + size, ymax: ymin + size },
  }) as Face
const panOf = (size: typeof large, target: ZoomState, preset = 1, faces: Face[] = []) =>
  zoomedPan({ image, size, storedSize: size, room }, target, preset, faces)
const face = { type: 'face', faceId: 'face' } as const

test('presets that would show hardly more than the fitted photograph are left out', () => {
  expect(offeredZoomPresets(small, room)).toEqual([2, 3, 4, 8])
  expect(offeredZoomPresets(large, room)[0]).toBe(0.25)
  expect(nearestPreset([0.5, 0.75, 1], 0.81)).toBe(0.75)
})

describe('the zoomed photograph', () => {
  test('is centred if it is smaller than its panel, wherever it was moved', () => {
    expect(panOf({ width: 100, height: 80 }, { type: 'manual', x: 0, y: 1 }, 0.5)).toEqual({
      absolute: { x: 185, y: 115, width: 830, height: 670 },
      relative: { x: 0.5, y: 0.5 },
    })
    expect(panPositionForPoint({ x: 0.5, y: 0.5 }, room, room)).toEqual({ x: 0.5, y: 0.5 })
  })

  test.each([
    ['the middle of a face comes to the middle of the panel', faceAt(0.45, 0.45), { x: -2400, y: -1550 }],
    ['a face at the edge leaves the edge in view', faceAt(0, 0.9), { x: 15, y: -3115 }],
    ['it is centred until the face is known', undefined, { x: -2400, y: -1550 }],
  ])('%s', (_, found, corner) => {
    const { x, y } = withoutMargin(panOf(large, face, 1, found && [found]))
    expect({ x: Math.round(x), y: Math.round(y) }).toEqual(corner)
  })

  test('a face is found in the crop of a rotated photograph', () => {
    const crop = { left: 0.5, top: 0, right: 1, bottom: 1, angle: 0 }
    // the right half as stored is the lower one when it has been turned clockwise
    const photograph = {
      image: { crop, rotation: 90 as const },
      storedSize: large,
      size: { width: 4000, height: 3000 },
      room,
    }
    const [kept, ...others] = facesInCrop([faceAt(0.4, 0.1), faceAt(0.4, 0.7)], photograph)
    expect(others).toEqual([])
    expect([kept!.x, kept!.y, kept!.width, kept!.height].map(n => n.toFixed(2))).toEqual([
      '0.40',
      '0.40',
      '0.10',
      '0.20',
    ])
    const { x, y } = withoutMargin(zoomedPan(photograph, face, 1, [faceAt(0.4, 0.7)]))
    expect([x, y].map(Math.round)).toEqual([-1198, -1050])
  })
})
