/*
 * Trains a preset from a generated catalog, working the page with the keyboard. `weddings` writes
 * raw files and the catalog that describes their edits. `answer` then makes the engine give
 * prepared replies to chosen operations, so that creating and training each fail once before they
 * are tried for real. The result is read from the engine itself and has to match the folders that
 * were ticked.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import type { EngineStyle } from '../../platform/engine/contract.ts'
import { rawFile } from '../camera.ts'
import { type CatalogPhotograph, writeCatalog } from '../catalog.ts'
import { makeShoot } from '../shoot.ts'
import { routeOf, startApp } from './app.ts'

/** Writes a catalog of weddings. Dark photographs were made brighter, and most edits are black and white. */
async function weddings(home: string): Promise<string> {
  const photographs: CatalogPhotograph[] = []
  for (let at = 0; at < 60; at++) {
    // Runs from -1 to 1 in steps of a third: 0 gives -1, 3 gives 0 and 6 gives 1.
    const stops = (at % 7) / 3 - 1
    // The remainder spreads the 60 photographs evenly, 20 to a folder.
    const path = join(home, `Wedding ${at % 3}`, `${at}.NEF`)
    const background = { r: 110, g: 120, b: 90 }
    // The factor acts on gamma-encoded values, hence the division by 2.2. One stop down is about
    // 0.73, which turns 110 into 80.
    const jpeg = await sharp({ create: { width: 160, height: 107, channels: 3, background } })
      .linear(2 ** (stops / 2.2), 0)
      .jpeg()
      .toBuffer()
    const shot = { capturedAt: Date.UTC(2026, at % 3, 1), orientation: 1, camera: 'X', serial: '1', lens: 'L' }
    await mkdir(dirname(path), { recursive: true })
    await writeFile(path, rawFile(jpeg, shot))
    // The edit reverses the exposure, so a photograph one stop too dark gets +1.
    const settings = { WhiteBalance: 'As Shot', Exposure2012: -stops }
    const grey = { path, isCopy: true, settings: { ...settings, ConvertToGrayscale: true }, ...shot }
    // One colour edit and two grey copies for each file make 180 entries, 120 of them grey.
    photographs.push({ path, settings, ...shot }, grey, grey)
  }
  return writeCatalog(join(home, 'Weddings.lrcat'), photographs)
}

test('a preset is learned from folders that are chosen with the keyboard, and shows what it makes of photographs', async () => {
  const home = await mkdtemp(join(tmpdir(), 'weddings-'))
  const catalog = await weddings(home)
  const env = { QUORRIN_TEST_SWITCHES: 'true', TESSARY_DIALOG_ANSWERS: JSON.stringify([[catalog]]) }
  await using app = await startApp({ folder: await makeShoot({ count: 10 }), env })
  const { page } = app
  // A prepared reply stays until null is sent for the same operation; after that the engine
  // answers by itself again.
  const answer = (operation: string, answer: object | null) =>
    fetch(`${app.engine}/_test`, { method: 'POST', body: JSON.stringify({ operation, answer }) })
  await answer('listDrives', { status: 200, body: { data: [] } }) // hides this machine's drives
  const lrcats = [{ lrcat_path: catalog, image_count: 2600 }]
  await answer('countTrainingImages', { status: 200, body: { lrcats } }) // a preset needs many photographs

  const trainManually = async () => {
    await page.getByRole('button', { name: 'View my AI Presets' }).press('Enter')
    await page.getByRole('menuitem', { name: 'Train AI Presets manually' }).press('Enter')
  }
  const failure = page.getByText('creating an AI Preset failed')
  await answer('createStyle', { status: 500 })
  await trainManually()
  await failure.waitFor()
  await answer('createStyle', null)
  await trainManually()
  await failure.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: 'Select Lightroom catalog' }).press('Enter')
  await page.getByRole('checkbox', { name: 'Wedding 2' }).press(' ')
  // The arrow moves the focus on from "Wedding 2", and the space bar ticks the box it reaches. The
  // count of two below shows that both keys worked.
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press(' ')

  await expect.poll(() => page.getByRole('checkbox', { checked: true }).count()).toBe(2)

  const train = page.getByRole('button', { name: 'Upload & Train AI Preset' })
  /** Presses the button as soon as it can have the focus, which is not while the photographs are being counted. */
  const pressTrain = async () => {
    // A disabled button can't take the focus, so focusing is repeated until the button is enabled
    // and really has it. An Enter pressed earlier would go elsewhere.
    await expect
      .poll(async () => {
        await train.focus()
        return await train.evaluate(button => button === document.activeElement && button.matches(':enabled'))
      })
      .toBe(true)
    await page.keyboard.press('Enter')
  }
  await answer('trainStyle', { status: 500 })
  const told = failure.waitFor() // the message soon disappears
  await pressTrain()
  await told
  // Nothing is ticked again after the failure, so the second try depends on the selection having
  // survived it.
  await answer('trainStyle', null) // the next try uses the same selection
  await pressTrain()
  await expect.poll(() => routeOf(page), { timeout: 120_000 }).toBe('/profiles-previews')
  await page.getByRole('button', { name: 'Use this AI Preset' }).waitFor()
  const styles: EngineStyle[] = await (await fetch(`${app.engine}/edit/style`)).json()
  // Two folders of 20 photographs make 40. The grey copies are in the majority, yet they neither
  // add to the count nor turn the preset black and white.
  expect(styles.filter(({ author }) => author === 'User')).toMatchObject([{ preset_type: 'colour', image_count: 40 }])
  await rm(home, { recursive: true })
})
