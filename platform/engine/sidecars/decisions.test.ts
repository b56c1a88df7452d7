import { expect, test } from 'vitest'
import { cropProperties } from './decisions.ts'

test('a crop is written in plain numbers within the picture', () => {
  const crop = { left: -3.9e-18, top: 0.12345678, right: 1.0000000000000002, bottom: 0.9, angle: -2e-17 }
  expect(cropProperties(crop)).toEqual({
    'crs:HasCrop': 'True',
    'crs:CropLeft': '0',
    'crs:CropTop': '0.123457',
    'crs:CropRight': '1',
    'crs:CropBottom': '0.9',
    'crs:CropAngle': '0',
  })
})
