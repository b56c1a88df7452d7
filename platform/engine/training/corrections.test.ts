import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { writeCatalog } from '../../../test/catalog.ts'
import { findFiles, readCatalog, searchNotStarted } from '../catalogs/readCatalog.ts'
import { findCorrections, type GivenEdit, trustInCorrections } from './corrections.ts'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corrections-'))
})
afterAll(() => rm(folder, { recursive: true }))

const givenAt = Date.UTC(2026, 5, 1)
const tones = { contrast: 28, highlights: -35, shadows: 22, whites: 8, blacks: -10 }
const given: GivenEdit['settings'] = {
  ...{ warmth: 0, tint: 0, exposure: 0.3, vibrance: 12, white: null },
  ...tones,
  colours: { green: { saturation: -25 } },
  further: { Clarity2012: 10 },
}
const former = {
  ...{ WhiteBalance: 'As Shot', Exposure2012: 0.3, Vibrance: 12, SaturationAdjustmentGreen: -25 },
  ...Object.fromEntries(
    Object.entries(tones).map(([name, value]) => [`${name[0]!.toUpperCase()}${name.slice(1)}2012`, value]),
  ),
  ...{ Clarity2012: 10, CameraProfile: 'Adobe Standard' },
}
const light = { Exposure2012: 1.2, Highlights2012: -90, Shadows2012: 75, Whites2012: 30, Blacks2012: -35 }
const film = {
  Contrast2012: 0,
  ToneCurvePV2012: [0, 30, 255, 235],
  HueAdjustmentGreen: 30,
  SaturationAdjustmentGreen: -45,
}

test.each([
  ['a large change of light', light, 'corrected'],
  ['a change of greens', { SaturationAdjustmentGreen: -10 }, 'corrected'],
  ['a curve', { ToneCurvePV2012: [0, 12, 128, 128, 255, 250] }, 'corrected'],
  ['clarity', { Clarity2012: 25 }, 'corrected'],
  ['grain', { GrainAmount: 20 }, 'corrected'],
  ['another look, as a client wishes', film, 'neither'],
  ['the profile of another look', { Contrast2012: 0, Look: { Name: 'Film' } }, 'neither'],
  ['black and white', { Contrast2012: 0, ConvertToGrayscale: true }, 'neither'],
  ['no change', {}, 'kept'],
])('how a preset judges %s', async (name, change, expected) => {
  const path = join(folder, name, '1.NEF')
  await mkdir(join(folder, name))
  await writeFile(path, '')
  const photograph = { path, former, settings: { ...former, ...change }, editedAt: givenAt + 1000 }
  const file = await writeCatalog(join(folder, `${name}.lrcat`), [photograph])
  const index = `${file}.index`
  readCatalog({ file, index })
  await findFiles({ file, index, looked: searchNotStarted })
  const { found, kept } = findCorrections([{ file: path, settings: given, givenAt }], { [file]: index })
  const heard = found.length ? 'corrected' : kept.count ? 'kept' : 'neither'
  expect(heard).toBe(expected)
})

test('a preset keeps what it has learned from a shoot, however many of its later edits are kept', () => {
  const learned = trustInCorrections(300, { count: 0, belief: 0 })
  expect(trustInCorrections(350, { count: 3000, belief: 3000 * learned })).toBeCloseTo(learned, 1)
  expect(trustInCorrections(50, { count: 3000, belief: 0 }), 'they had never asked for more').toBeLessThan(0.02)
})
