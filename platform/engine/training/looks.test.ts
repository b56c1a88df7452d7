import { expect, test } from 'vitest'
import type { OwnEdit } from '../catalogs/developText.ts'
import type { EditedImage } from '../catalogs/questions.ts'
import { findLooks } from './looks.ts'

type Settings = Partial<OwnEdit['settings']>

/** Half of the photographs were taken in the evening, with other tones. */
function edits(count: number, look: Settings): EditedImage[] {
  return Array.from({ length: count }, (_, at) => {
    const scatter = (width: number) => (((at * 7919) % 101) / 50 - 1) * width
    const evening = at % 2
    const settings = {
      exposure: evening,
      contrast: 12 + scatter(6),
      highlights: -30 - 20 * evening + scatter(8),
      shadows: 20 + 15 * evening + scatter(8),
      whites: scatter(5),
      blacks: scatter(5),
      ...look,
    }
    return { image: 1, file: '', isPreview: false, shoot: '', editedAt: 0, edit: { settings } }
  })
}
const matte: Settings = {
  saturation: -20,
  curve: [
    [0, 30],
    [255, 240],
  ],
  colours: { green: { hue: 30, saturation: -40 } },
}
const airy: Settings = { vibrance: 20, colours: { orange: { luminance: 20 }, green: { saturation: -10 } } }
const noir: Settings = { greyMix: { red: 10 } }

test.each([
  ['one look in changing light stays one', edits(300, matte), [['colour', 300]]],
  [
    'two looks are separated, the most frequent first',
    [...edits(100, matte), ...edits(200, airy)],
    [
      ['colour', 200],
      ['colour', 100],
    ],
  ],
  [
    'black and white is a look of its own',
    [...edits(200, airy), ...edits(60, noir)],
    [
      ['colour', 200],
      ['bw', 60],
    ],
  ],
  ['a few odd edits make no look', [...edits(300, airy), ...edits(9, matte)], [['colour', 309]]],
  ['without edits there is no look', [], []],
])('%s', (_, given, expected) => expect(findLooks(given).map(({ kind, size }) => [kind, size])).toEqual(expected))
