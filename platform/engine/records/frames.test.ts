/*
 * Checks when a crop made for a RAW file also fits its JPEG, and what becomes of crop and rotation
 * while only the export is left. The second test sends one image through `withOwnFrame` twice,
 * first without the RAW file and then with it, so the second call depends on what the first one
 * stored in `told`.
 */
import { expect, test } from 'vitest'
import type { Reading } from './decisionsInFiles.ts'
import { showsFrameOf, withOwnFrame } from './frames.ts'
import type { ImageRow } from './images.ts'

const raw = { width: 6016, height: 4016, orientation: 1 }
const portrait = { ...raw, orientation: 6 }
// With 6000 x 4000 the cross products are 24,064,000 and 24,096,000, which differ by less than a
// hundredth. With 5000 x 4000 the second is 20,080,000, so the frames differ.
test.each([
  ['of the camera', true, raw, { width: 6000, height: 4000, orientation: 1 }],
  ['of the camera, small', true, raw, { width: 1024, height: 683, orientation: 1 }],
  ['of the camera, in portrait', true, portrait, { width: 6000, height: 4000, orientation: 6 }],
  ['that another program has marked as turned', true, raw, { width: 6000, height: 4000, orientation: 8 }],
  ['that was cropped', false, raw, { width: 5000, height: 4000, orientation: 1 }],
  ['that was cropped to the same shape', false, raw, { width: 3000, height: 2000, orientation: 1, isCropped: true }],
  ['that was saved upright', false, portrait, { width: 4000, height: 6000, orientation: 1 }],
  ['that was saved upright, of an overhead shot', false, { ...raw, orientation: 3 }, { ...raw, orientation: 1 }],
  ['that cannot be read', true, raw, { orientation: 1 }],
])('a JPEG %s shows the frame of its RAW file: %s', (_, isSame, file, jpeg) =>
  expect(showsFrameOf(file, jpeg)).toBe(isSame),
)

test('an export without its RAW file has only its time, and the RAW file is still cropped and turned when it is back', () => {
  const side = { turned: 3, crop: { left: 0.1, top: 0, right: 1, bottom: 1, angle: 0 } }
  const told: Reading = { own: { turned: 6, rating: 4 }, side, isJpegReframed: true }
  const since = { crop: 100, rating: 100 }
  const image = {
    crop: '{}',
    turned: 3,
    taken: '2026',
    since: JSON.stringify(since),
    told: JSON.stringify(told),
  } as ImageRow
  const reading: Reading = { own: { turned: 1, rating: 4 }, side }
  const alone = withOwnFrame(image, reading, false)
  // Only the time of the crop goes, because `JSON.stringify` drops undefined keys. The rating's
  // time stays.
  expect(alone).toMatchObject({ crop: null, turned: null, taken: '2026', since: '{"rating":100}' })
  expect(JSON.parse(alone.told!)).toMatchObject(reading)
  const back = withOwnFrame(alone, told, true)
  expect(back).toMatchObject({ crop: '{}', turned: 3 })
  // `at` comes back as an empty object, since `change` always writes one.
  expect([JSON.parse(back.since!), JSON.parse(back.told!)]).toEqual([since, { ...told, at: {} }])
})
