/*
 * Runs the app on freshly made folders of photographs. One test changes files from outside while
 * the app is open and waits for the display to follow; the other works through the app's menus and
 * looks at the folder and the store. The results come in the background, so they are polled. The
 * app is closed at the end of the try block, before the folder is removed.
 */
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { PROJECT_COMPLETE_MASK, ProjectStatus } from '../../platform/engine/contract.ts'
import { exiftool } from '../../platform/engine/pictures/read/exiftool.ts'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'

/**
 * Only a type: functions handed to page.evaluate find this global in the page, while the test
 * process has no such variable.
 */
declare const dt: { store: AppStore }

/**
 * Runs in the page, so it can use nothing that this module imports or defines. It gives undefined
 * while no photograph is loaded.
 */
function firstCaptureTime(): number | undefined {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  return store.getState().images.images.buckets[0]?.[0]?.captureTimestamp
}

test('stars and places that another program writes meanwhile are shown where the photographer looks', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'tessary-files-'))
  await makeShoot({ count: 3, size: 800 }, folder)
  try {
    await using app = await startApp({ folder })
    const { page } = app
    await page.keyboard.press('Home')
    const isRead = () => dt.store.getState().projects.projects
    // The shoot has to be complete first. Otherwise the new rating might be picked up by the first
    // reading, which would prove nothing about later changes.
    await expect.poll(async () => Object.values(await page.evaluate(isRead))[0]?.status).toBe(PROJECT_COMPLETE_MASK)
    // Takes the name up to its first dot, as IMG_1 from IMG_1.JPG, so that the sidecar file gets
    // the same stem as the photograph.
    const [name = ''] = /^[^.]+/.exec((await page.getByTestId('active-image-name').textContent()) ?? '') ?? []
    await writeFile(
      join(folder, `${name}.xmp`),
      `<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
        <rdf:Description rdf:about="" xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="4"/></rdf:RDF>`,
    )
    const stars = page.getByTestId('active-image-rating').getByRole('img')
    await expect.poll(() => stars.getAttribute('aria-label'), { timeout: 120_000 }).toBe('4 out of 5 stars')

    await page.getByRole('button', { name: 'Info Panel' }).click()
    await page.getByText('Show more').click()
    await page.getByText('First camera').waitFor()
    await exiftool(['-q', '-m', '-GPSLatitude=48.5', '-GPSLongitude=11.5', join(folder, `${name}.JPG`)])
    await page.getByText('48.5').waitFor({ timeout: 120_000 })
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('photographs go with their files, get names by a formula, and the time of the right clock', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-files-'))
  const folder = join(home, 'shoot')
  await makeShoot({ count: 8, size: 800 }, folder)
  try {
    await using app = await startApp({ folder })
    const { page } = app
    const names = async () => (await readdir(folder)).sort()
    const shown = (count: number) =>
      expect.poll(() => page.getByTestId('active-image-position').textContent()).toContain(`of ${count}`)
    const choose = async (name: string) => {
      await page.getByRole('button', { name: 'Menu', exact: true }).click()
      for (const item of ['Photo', name]) await page.getByRole('menuitem', { name: item }).click()
    }
    await shown(8)
    const before = await names()
    await page.keyboard.press('Delete')
    await page.keyboard.press('Enter') // answers a question that was never asked before
    await shown(7)
    // This counts files, not photographs, and one photograph may have several; hence fewer than
    // before instead of a fixed number.
    await expect.poll(async () => (await names()).length).toBeLessThan(before.length)

    // The function is sent to the page as source text, so the bit to look for has to come as an
    // argument. The result of & is not zero once that bit is set.
    const areTimesRead = (read: number) =>
      Object.values(dt.store.getState().projects.projects).every(({ status }) => status & read)
    await expect.poll(() => page.evaluate(areTimesRead, ProjectStatus.MetadataRead)).toBe(true)
    await choose('Rename Files')
    await page.getByRole('button', { name: 'images to be renamed' }).click()
    await page.getByRole('menuitemradio', { name: 'All images (7)' }).click()
    await page.getByRole('button', { name: 'Rename 7 Images' }).click()
    // Seven of eight photographs are left, so the numbers run from 0001 to 0007. Finding the first
    // and the last shows that the count neither starts late nor stops early.
    await expect
      .poll(names)
      .toEqual(expect.arrayContaining([expect.stringMatching(/_0001\./), expect.stringMatching(/_0007\./)]))

    const taken = await page.evaluate(firstCaptureTime)
    await choose('Change Capture Time')
    await page.getByTestId('offset-hour').fill('1')
    await page.getByRole('button', { name: 'Change times for 7 images' }).click()
    // Capture times are in milliseconds, and one hour is 60 × 60 × 1000 = 3,600,000 of them.
    await expect.poll(() => page.evaluate(firstCaptureTime)).toBe(taken! + 3_600_000)
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
