/*
 * Trains presets from earlier edits and checks that they can be used on another shoot. The setup
 * writes raw files, builds edited shoots from them in a folder that plays the part of a drive, and
 * puts one raw file into a separate shoot, which the app opens. The test first makes the engine
 * report that drive, then starts the training from the page and follows it there, and at the end
 * asks the engine directly for the styles and a rendered thumbnail.
 */
import { copyFile, mkdir, mkdtemp, rm } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { EngineStyle } from '../../platform/engine/contract.ts'
import { makeEditedShoots, writeRawFiles } from '../catalog.ts'
import { routeOf, startApp } from './app.ts'

let home: string
beforeAll(async () => {
  home = await mkdtemp(path.join(os.tmpdir(), 'tessary-years-'))
  const originals = await writeRawFiles(path.join(home, 'card'))
  await makeEditedShoots({ folder: path.join(home, 'disk'), count: 60, originals, frames: 10 })
  await mkdir(path.join(home, 'shoot'))
  await copyFile(originals[0]!, path.join(home, 'shoot', 'A_0001.NEF'))
})
afterAll(() => rm(home, { recursive: true, force: true }))

test('one click finds the edits of years, and presets come of them that work on the next shoot', async () => {
  await using app = await startApp({ folder: path.join(home, 'shoot'), env: { QUORRIN_TEST_SWITCHES: 'true' } })
  const { page, engine } = app
  const attributes = { mount_point: path.join(home, 'disk'), volume_uuid: 'years', name: 'Years', internal: false }
  const answer = { status: 200, body: { data: [{ type: 'drive', id: 'years', attributes }] } }
  // This has to come before the click: the prepared answer makes the engine list the folder as a
  // drive named Years, so the scan has somewhere to find edits.
  await fetch(`${engine}/_test`, { method: 'POST', body: JSON.stringify({ operation: 'listDrives', answer }) })
  await page.evaluate(() => {
    // Sets two keys, one without a suffix and one ending in -bw. The reload follows because the
    // values must be in place when the page starts.
    for (const kind of ['', '-bw']) localStorage.setItem(`automatic-profile-creation-min-images${kind}`, '20')
    location.reload()
  })
  await page.getByRole('button', { name: 'Train AI Preset' }).click()
  await page.getByText('Scanning for images...').waitFor()
  const shoot = await routeOf(page)
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('4') // photographs can be rated during the training
  await page.getByText('is trained and ready to use').first().waitFor()
  // The route was noted while the scan ran, so equality shows that the training did not lead the
  // user away from the shoot.
  expect(await routeOf(page)).toBe(shoot)
  const styles = (await (await fetch(`${engine}/edit/style`)).json()) as EngineStyle[]
  const own = styles.filter(({ author }) => author === 'User')
  expect(own.map(({ name, preset_type, status }) => [name, preset_type, status])).toEqual([
    ['AI Preset 1', 'colour', 'Complete'],
    ['AI Preset 2', 'bw', 'Complete'],
  ])
  await page.getByText('AI Preset 2').first().waitFor()

  const read = async (address: string) => (await (await fetch(engine + address)).json()).data
  const [project] = await read('/projects')
  const [image] = await read(`/projects/${project.id}/assets`)
  expect(image.attributes.rating).toBe(4)
  // Index 1 is the black-and-white preset, as the comparison above has established both the number
  // and the order of the user's styles.
  const picture = await fetch(`${engine}/assets/${image.id}/thumb?style_id=${own[1]!.id}`)
  expect([picture.status, picture.headers.get('content-type')]).toEqual([200, 'image/jpeg'])
})
