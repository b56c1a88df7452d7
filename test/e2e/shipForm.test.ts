/*
 * Fills in the form that ships photographs and follows the result into the files on disk, the
 * outcome screen and the project that is made from the copies. Each test starts an app of its own
 * on a new shoot, and folders are chosen by prepared answers where a dialog would ask for them.
 * Keys go to whatever the screen shows at that moment, so many steps first wait for an element or
 * a text. What is polled changes some time after the key or click that causes it.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'
import { dragOut } from './dragOut.ts'

test('photographs with five stars are copied beside their stars, dragged into another program, and become a shoot', async () => {
  const folder = await mkdtemp(path.join(os.tmpdir(), 'tessary-shipped-'))
  await using app = await startApp({
    folder: await makeShoot({ count: 30 }),
    env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[folder]]) },
  })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  // Rates the first two photographs with five stars and then opens the form, so 2 is the number
  // expected in the steps below.
  for (const key of ['5', 'ArrowDown', '5', 'ArrowDown', 'Control+e']) await page.keyboard.press(key)
  // Limits the shipment to five stars: 2 of the 30 photographs, as the text of the button confirms
  // further down.
  await page.getByTestId('rating-filter-button-5').click()
  await page.getByRole('switch', { name: 'Copy or move files' }).press('Space')
  await page.getByTestId('add-ship-transfer-destination').press('Space')
  await page.getByTestId('ship-transfer-destination-menu').waitFor()
  await page.getByTestId('ship-images').getByText('Copy + Ship 2 Images').waitFor()
  await page.keyboard.press('Enter')

  await page.getByText('Before you drag and drop').waitFor()
  // The first Enter sent the form, this one answers the notice that came up.
  await page.keyboard.press('Enter')
  // Waits until the folder is no longer marked as busy, so that neither the drag nor the reading
  // of the directory comes too early.
  await page.locator('[data-testid=ship-drag-folder][aria-busy=false]').waitFor()
  const { names } = await dragOut(page.getByTestId('ship-drag-folder'))
  const photographs = (await readdir(folder)).filter(name => !name.endsWith('.xmp'))
  // Both lists are sorted, because the drag need not name the files in the order of the directory.
  expect(names.toSorted()).toEqual(photographs.toSorted())
  expect(photographs).toHaveLength(2)
  // Only the extension is exchanged: A_0001.JPG leads to A_0001.xmp.
  const sideFile = path.join(folder, photographs[0]!.replace(/\.\w+$/, '.xmp'))
  // The pattern allows any signs between name and value, so it fits an XMP attribute as well as an
  // element.
  expect(await readFile(sideFile, 'utf8')).toMatch(/Rating\W+5/)

  await page.keyboard.press('1') // the outcome covers the photographs, so they cannot be rated
  await page.getByRole('button', { name: 'View New Project' }).click()
  // The position ends with the size of the project: 2 for the new one, and 30 after the keys below
  // have led back to the shoot.
  await expect.poll(() => page.getByTestId('active-image-position').textContent()).toMatch(/2$/)
  await page.keyboard.press('Control+Shift+Tab')
  await expect.poll(() => page.getByTestId('active-image-position').textContent()).toMatch(/30$/)
  await page.keyboard.press('Control+e')
  await expect.poll(() => page.getByTestId('ship-images').textContent()).toContain('2 Images') // still selected
  await rm(folder, { recursive: true })
})

test('a folder that takes no files is told of, and another try goes on from there', async () => {
  const folder = path.join(await mkdtemp(path.join(os.tmpdir(), 'tessary-shipped-')), 'not yet a folder')
  // An empty file lies at the path that will be given as the destination, so nothing can be
  // written into it as a folder.
  await writeFile(folder, '')
  await using app = await startApp({
    folder: await makeShoot({ count: 30 }),
    env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[folder]]) },
  })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('5')
  await page.keyboard.press('Control+e')
  await page.getByTestId('rating-filter-button-5').click()
  await page.getByRole('switch', { name: 'Open in editing program' }).press('Space')
  await page.getByRole('switch', { name: 'Copy or move files' }).press('Space')
  await page.getByTestId('images-to-ship-select').click()
  await page.mouse.dblclick(5, 400) // only closes the list
  // No destination has been chosen yet, so this press must bring up the message and not start a
  // copy.
  await page.getByTestId('ship-images').click()
  await page.getByText('You must choose a destination').waitFor()
  await page.getByTestId('add-ship-transfer-destination').click()
  await page.getByRole('checkbox', { name: 'Create a new project' }).click()
  await page.getByTestId('ship-images').click()

  await page.getByText("Oops, something's gone wrong").waitFor()
  await page.getByText('0 images were copied').waitFor()
  // The file gives way to a real folder at the same path while the error is shown, so the next try
  // can succeed without a new choice of destination.
  await rm(folder)
  await mkdir(folder)
  await page.getByRole('button', { name: 'Try Again' }).click()
  await page.getByText('1 image was copied').waitFor()
  expect((await readdir(folder)).filter(name => !name.endsWith('.xmp'))).toHaveLength(1)
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByTestId('ship-screen-ship-confirmation').count()).toBe(0)
  // The destination lies inside the temporary folder, so its parent is what has to be removed.
  await rm(path.dirname(folder), { recursive: true })
})

test('photographs that become a shoot of their own keep their presets', async () => {
  const folder = await mkdtemp(path.join(os.tmpdir(), 'tessary-shipped-'))
  await using app = await startApp({
    folder: await makeShoot({ count: 9 }),
    env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[folder]]) },
  })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('End') // the last photograph is a RAW file
  // The status bar tells the preset of the photograph on the screen, so the preset may be read
  // only when the RAW file has arrived there.
  await expect.poll(() => page.getByTestId('active-image-name').textContent()).toContain('B_')
  const preset = () => page.getByTestId('status-bar-preset').textContent()
  const before = await preset()
  for (const key of ['b', '5']) await page.keyboard.press(key)
  // Waits until the preset differs from the earlier one. The new name is then read and not written
  // down here, so the test holds for whichever preset the key gives.
  await expect.poll(preset).not.toBe(before)
  const given = await preset()
  await page.keyboard.press('Control+e')
  await page.getByTestId('rating-filter-button-5').click()
  await page.getByRole('switch', { name: 'Open in editing program' }).press('Space')
  await page.getByRole('switch', { name: 'Copy or move files' }).press('Space')
  await page.getByTestId('add-ship-transfer-destination').click()
  await page.getByTestId('ship-transfer-destination-menu').waitFor()
  await page.getByTestId('ship-images').click()
  await page.getByRole('button', { name: 'View New Project' }).click()
  // One photograph was shipped, so a position that ends in 1 shows that the new project is open
  // before its preset is compared.
  await expect.poll(() => page.getByTestId('active-image-position').textContent()).toMatch(/1$/)
  await expect.poll(preset).toBe(given)
  await rm(folder, { recursive: true })
})

test('each photograph is edited in the preset that it has, whichever is on the screen', async () => {
  const folder = await makeShoot(
    { count: 6, size: 800, raw: true },
    await mkdtemp(path.join(os.tmpdir(), 'tessary-own-')),
  )
  await using app = await startApp({ folder })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('b') // gives the first photograph the preset "Orvelle Natural"
  await expect.poll(() => page.getByTestId('status-bar-preset').textContent()).toBe('Orvelle Natural')
  /** Returns for each photograph whether it opens edited, and its snapshots. */
  const edits = async () => {
    // The XMP files lie beside the photographs in the shoot itself. Sorting puts the file of the
    // first photograph, the one with its own preset, at the front.
    const names = (await readdir(folder)).filter(name => name.endsWith('.xmp')).sort()
    const texts = await Promise.all(names.map(name => readFile(path.join(folder, name), 'utf8')))
    // The saved snapshots are cut out before an exposure is searched for, since they can contain
    // one too. A file with an exposure only in its snapshots therefore counts as not edited, while
    // the names of the snapshots are taken from the full text.
    return texts.map(text => [
      /crs:Exposure2012/.test(text.replace(/<crss:SavedSettings.*<.crss:SavedSettings>/s, '')),
      Array.from(text.matchAll(/crss:Name="Orvelle (\w+)/g), ([, name]) => name).join(' '),
    ])
  }
  await page.keyboard.press('Control+e')
  await page.getByTestId('images-to-ship-select').click()
  await page.getByText('All images in project').click()
  await page.getByTestId('pre-edit-ship-banner').waitFor()
  await page.getByRole('switch', { name: 'Open in editing program' }).press('Space')
  await page.getByTestId('ship-images').click()
  await page.getByText('1 image was edited with Orvelle Natural').waitFor()
  // The first photograph opens in Natural, so only Monochrome is left as a snapshot. The other
  // five open unedited and offer both presets as snapshots.
  expect(await edits()).toEqual([[true, 'Monochrome'], ...Array(5).fill([false, 'Natural Monochrome'])])

  await page.getByRole('button', { name: 'Done', exact: true }).click()
  await page.keyboard.press('Control+e')
  // A preset chosen as the primary one in the form applies to all six photographs, also to the one
  // that had its own. The banner seen in the first round must therefore go before the form is
  // sent.
  await page.getByRole('radio', { name: 'Make this the primary AI Preset' }).last().click()
  await expect.poll(() => page.getByTestId('pre-edit-ship-banner').count()).toBe(0)
  await page.getByTestId('ship-images').click()
  await page.getByText('6 images were edited').waitFor()
  expect(
    (await edits()).map(([isEdited]) => isEdited),
    'chosen for all',
  ).toEqual(Array(6).fill(true))

  // Enter leaves the outcome, and the other keys open the form for a third round.
  for (const key of ['Enter', 'Control+e']) await page.keyboard.press(key)
  await page.getByRole('switch', { name: 'Apply AI Presets' }).press('Space')
  await page.getByRole('switch', { name: 'Open in editing program' }).press('Space')
  await page.keyboard.press('Enter')
  await page.getByTestId('ship-screen-drag-drop-ship').waitFor()
  // Escape must lead out of the drag and drop screen as well, without a click.
  await page.keyboard.press('Escape')
  await expect.poll(() => page.getByTestId('ship-screen-drag-drop-ship').count()).toBe(0)
  await rm(folder, { recursive: true })
})

test('by keys alone the form is filled in and left, and nothing leaves before its button is pressed', async () => {
  const env = { TESSARY_SCREEN: '1000x600' } // a small notebook
  await using app = await startApp({ folder: await makeShoot({ count: 30 }), env })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('Control+e')
  await page.getByTestId('shipping-modal').waitFor()
  // Gives the test id of the element that has the focus, or nothing if it has none. The loops
  // below use it to find their way.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('data-testid'))
  await page.keyboard.press('Tab')
  // Goes on until the focus is on the list, so the number of fields before it does not matter. A
  // list that Tab cannot reach shows itself as a timeout of the test.
  while ((await focused()) !== 'images-to-ship-select') await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await page.getByRole('menu').waitFor()
  // An entry without a test id counts as not yet found, and the arrow moves on to the next one.
  while (!(await focused())?.endsWith('option-project')) await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.getByTestId('ship-images').getByText('Ship 30 Images').waitFor()
  await page.getByRole('switch', { name: 'Apply AI Presets' }).press('Space')
  await page.getByTestId('shipping-troubleshooting-edit-partial-non-raw').waitFor()
  // The top edge plus the height is the lower edge, and 600 is the height of the screen set above:
  // a button at 540 that is 40 high ends at 580 and passes.
  const button = (await page.getByTestId('ship-images').boundingBox())!
  expect(button.y + button.height, 'notices leave the button in the window').toBeLessThan(600)
  // The key is pressed while a checkbox has the focus, so it has to close the form from inside a
  // field too.
  await page.getByRole('checkbox', { name: 'Orvelle Airy' }).press('Escape')
  await expect.poll(() => page.getByTestId('shipping-modal').count()).toBe(0)
  // Leaving must not bring up another dialog in place of the form.
  expect(await page.getByRole('dialog').count()).toBe(0)
})
