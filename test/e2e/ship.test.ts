/*
 * Runs whole copies and moves from the menu and compares the folders on disk with what the app
 * reports. The first test follows a rating and a label into the XMP file beside the copy, repeats
 * the copy into the same folder and then moves the whole shoot away. The second ends the app in
 * the middle of a copy, starts it again on the same data and expects the next copy to leave a
 * complete set. Folder dialogs are answered from a list that is handed over before the start.
 */
import { mkdir, mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { isRunning } from '../../platform/files.ts'
import type { AppStore } from '../../src/core/store.ts'
import type { ShipTransactionSnapshot } from '../../src/ship/model/operations.ts'
import { makeShoot } from '../shoot.ts'
import { startApp, until } from './app.ts'

interface Tools {
  store: AppStore
  shipManager: { getSnapshot(): ShipTransactionSnapshot | undefined }
}

/** Returns the type and state of each operation, and how many photographs have succeeded and failed. */
const outcome = (page: Page) =>
  page.evaluate(() => {
    // Without a snapshot the result is undefined, which equals no expected list, so callers poll
    // until the operation is there and finished.
    const { shipManager } = (globalThis as unknown as { dt: Tools }).dt
    return shipManager
      .getSnapshot()
      ?.operations.map(({ type, status, result }) => [type, status, result?.succeeded.length, result?.failed.length])
  })
const choose = async (page: Page, name: string) => {
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  for (const item of ['File', name]) await page.getByRole('menuitem', { name: item }).click()
}

test('photographs are copied and moved with what was decided about them', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-ship-'))
  const [folder, copies, moved] = ['shoot', 'copies', 'moved'].map(name => join(home, name)) as [string, string, string]
  await makeShoot({ count: 8, size: 800 }, folder)
  for (const place of [copies, moved]) await mkdir(place)
  try {
    // Each inner list answers one dialog, in this order: both copies go to the same folder, the
    // move to another.
    const answers = JSON.stringify([[copies], [copies], [moved]])
    // The app is ended when the try block is left, before the finally block deletes the folders it
    // works in.
    await using app = await startApp({ folder, env: { TESSARY_DIALOG_ANSWERS: answers } })
    const { page } = app
    const shown = (count: number) =>
      expect.poll(() => page.getByTestId('active-image-position').textContent()).toContain(`of ${count}`)
    await shown(8)
    const before = (await readdir(folder)).sort()
    // The first key gives four stars and the second the red label. Both are looked for in the XMP
    // file of the copy.
    await page.keyboard.press('4')
    await page.keyboard.press('6')
    await choose(page, 'Copy File...')
    await expect.poll(() => outcome(page)).toEqual([['copy', 'completed', 1, 0]])
    const [side] = (await readdir(copies)).filter(name => name.endsWith('.xmp'))
    expect(await readFile(join(copies, side!), 'utf8')).toMatch(/Rating="4".*Label="Red"/)
    expect((await readdir(folder)).sort(), 'the shoot stays as it was').toEqual(before)
    const first = await readdir(copies)

    await page.getByRole('button', { name: 'Done', exact: true }).click()
    await page.keyboard.press('5')
    await choose(page, 'Copy File...')
    // The file is polled before the outcome, because the outcome of the second copy looks just
    // like that of the first and could be taken for it.
    await expect.poll(async () => readFile(join(copies, side!), 'utf8')).toContain('Rating="5"')
    await expect.poll(() => outcome(page)).toEqual([['copy', 'completed', 1, 0]])
    // The same names as before mean that the second copy replaced the first and did not add
    // another beside it.
    expect(await readdir(copies)).toEqual(first)

    await page.getByRole('button', { name: 'Done', exact: true }).click()
    await page.keyboard.press('ControlOrMeta+a')
    await choose(page, 'Move Files...')
    await expect.poll(() => outcome(page), { timeout: 30_000 }).toEqual([['move', 'completed', 8, 0]])
    await page.getByText('Its ratings and edits are in a separate XMP file').waitFor() // only copied JPEGs contain them
    expect(await readdir(folder)).toEqual([])
    expect(
      (await readdir(moved)).filter(name => name.endsWith('.xmp')),
      'nothing else was decided',
    ).toEqual([side])
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('a copy that was killed is completed by the next one, under the same names', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-ship-'))
  const [folder, copies, data] = ['shoot', 'copies', 'data'].map(name => join(home, name)) as [string, string, string]
  await makeShoot({ count: 80, size: 1200 }, folder)
  await mkdir(copies)
  // Leaves out hidden files and XMP files and sorts the rest, so that two folders can be compared
  // whatever else lies in them.
  const photographs = async (place: string) => (await readdir(place)).filter(name => !/^\.|\.xmp$/.test(name)).sort()
  const options = { folder, data, env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[copies]]) } }
  const copyAll = async (page: Page) => {
    await expect
      .poll(() => page.getByTestId('active-image-position').textContent(), { timeout: 30_000 })
      .toContain('of 80')
    await page.keyboard.press('ControlOrMeta+a')
    await choose(page, 'Copy Files...')
  }
  try {
    // This block exists to end the first app at its closing brace, since the second one uses the
    // same data folder.
    {
      await using app = await startApp(options)
      await copyAll(app.page)
      // Asks every 5 milliseconds, to leave while the copy is still under way: at least 6 of the
      // 80 photographs are there, the others are not needed.
      await expect.poll(async () => (await photographs(copies)).length, { interval: 5 }).toBeGreaterThan(5)
    }
    // Some systems need seconds to remove a killed process. Until then, its unfinished files count as being written.
    const writers = (await readdir(copies)).flatMap(name => name.match(/-(\d+)-[\da-f-]{36}\.part$/)?.[1] ?? [])
    // The process id is part of the name of an unfinished file: one that ends in a hyphen, 4711, a
    // hyphen, a UUID and .part gives 4711. If there are no such files, the wait ends at once.
    await until(() => !writers.some(id => isRunning(Number(id))))
    await using app = await startApp(options)
    await copyAll(app.page)
    await expect.poll(() => outcome(app.page), { timeout: 60_000 }).toEqual([['copy', 'completed', 80, 0]])
    expect(await photographs(copies)).toEqual(await photographs(folder))
    // The comparison above passes over hidden files, so leftovers of the killed copy are looked
    // for here.
    expect((await readdir(copies)).filter(name => name.startsWith('.'))).toEqual([])
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
