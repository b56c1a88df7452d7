/*
 * Copies made-up memory cards into a shoot folder through the app and compares the result with the
 * cards. The engine runs with test switches, through which a test sets the connected drives, slows
 * down answers or replaces them. Cards are plain folders, so renaming one is like pulling it out.
 * Most tests go from an offered card through the copying to the opened shoot, and helpers wait for
 * each stage.
 */
import { cp, mkdir, mkdtemp, readdir, readFile, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Request } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { DriveResource } from '../../platform/engine/contract.ts'
import type { AppStore } from '../../src/core/store.ts'
import type { FilenameFormulaBlock } from '../../src/preferences/model/preferences.ts'
import { makeShoot } from '../shoot.ts'
import { type App, startApp } from './app.ts'

let home: string
// The shoot folder has to exist beforehand, since the prepared dialog answers point to it.
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'tessary-ingest-'))
  await mkdir(`${home}/shoot`)
})
afterEach(() => rm(home, { recursive: true, force: true }))

/** Creates a folder that the engine takes for a memory card. */
async function makeCard(name: string, count: number): Promise<DriveResource> {
  // Cameras keep photographs below DCIM, so the files go into a folder there.
  await cp(await makeShoot({ count, size: 800 }), `${home}/${name}/DCIM/100`, { recursive: true })
  const attributes = { mount_point: `${home}/${name}`, name, mount_name: name, drive_type: 'DigitalCard' }
  return { type: 'drive', id: name, attributes } as DriveResource
}
/**
 * Changes the switches of the running engine; a call names just those it wants to change.
 */
const flip = ({ engine }: App, switches: object) =>
  fetch(`${engine}/_test`, { method: 'POST', body: JSON.stringify(switches) })
const start = () => {
  // Prepares three answers, all with the same folder, because a test may press Browse more than
  // once.
  const answers = Array.from({ length: 3 }, () => [`${home}/shoot`])
  return startApp({ env: { QUORRIN_TEST_SWITCHES: 'true', TESSARY_DIALOG_ANSWERS: JSON.stringify(answers) } })
}
/** Waits until the new shoot is visible. Its photographs are loaded while the progress still covers them. */
async function opened({ page }: App): Promise<void> {
  // The order matters: once a photograph is there, the progress view has been there too, so its
  // absence means that it is over and not that it is yet to come.
  await page.getByTestId('active-image-name').waitFor()
  await page.getByTestId('ingest-view').waitFor({ state: 'detached' })
}
const imageCount = ({ page }: App) =>
  page.evaluate(
    () => (globalThis as unknown as { dt: { store: AppStore } }).dt.store.getState().images.images.ids.length,
  )
/** Saves another formula for names. Returns the former one. */
const replaceFormula = ({ page }: App, formula?: FilenameFormulaBlock[] | null) =>
  page.evaluate(payload => {
    const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
    const { filenameFormula } = store.getState().preferences.import
    store.dispatch({ type: 'preferences/setFilenameFormula', payload })
    return filenameFormula
  }, formula)

test('a card is copied with one click, and its shoot opens; photographs of another one join it', async () => {
  await using app = await start()
  const { page } = app
  const card = await makeCard('EOS', 12)
  await flip(app, { drives: [card] })
  await page.getByText('12 photos').waitFor()
  await page.getByRole('button', { name: 'Browse' }).click()
  await page.getByTestId('quick-ingest-confirm').click()
  await opened(app)
  const copied = await readdir(`${home}/shoot`)
  expect(copied).toEqual(await readdir(`${home}/EOS/DCIM/100`))
  for (const name of copied)
    expect(await readFile(`${home}/shoot/${name}`)).toEqual(await readFile(`${home}/EOS/DCIM/100/${name}`))

  // Takes the first card away, so that the next one is the only card on offer.
  await flip(app, { drives: [] })
  const name = () => page.getByTestId('active-image-name').textContent()
  const first = await name()
  await page.keyboard.press('End')
  await expect.poll(name).not.toBe(first)
  // Remembers a photograph other than the first, to show later that adding more does not move the
  // user away from it.
  const lookedAt = await name()
  await page.getByRole('tab', { name: 'shoot' }).click({ button: 'right' })
  await page.getByTestId('project-tab-menu-ingest-more').click()
  await page.getByTestId('ingest-modal-get-started-button').click()
  await flip(app, { drives: [await makeCard('R5', 14)] })
  const cells = page.locator('[data-testid^=ingest-image-]')
  await cells.first().waitFor()
  // The letters differ from D and A, so the shortcuts work only if the app goes by the position of
  // the key. The first drops the whole selection, the second selects all 14.
  for (const [key, code, count] of [
    ['в', 'KeyD', '0/14'],
    ['ф', 'KeyA', '14/14'],
  ] as const) {
    const press = { key, code, ctrlKey: true } // Ctrl+D and Ctrl+A on a Russian keyboard
    await page.evaluate(press => dispatchEvent(new KeyboardEvent('keydown', press)), press)
    await page.getByTestId('ingest-count').getByText(count).waitFor()
  }
  // Takes one photograph out of the selection, so 13 are copied, and 12 + 13 = 25 are in the shoot
  // afterwards.
  await cells.first().click()
  await page.getByTestId('ingest-count').getByText('13/14').waitFor()
  await page.getByTestId('ingest-button').click()
  await opened(app)
  await expect.poll(() => imageCount(app)).toBe(25)
  await expect.poll(name).toBe(lookedAt)
})

test('of two cards that come at once the second is offered, too, and stays when the first begins; a lack of space is told', async () => {
  await using app = await start()
  const { page } = app
  // The page of cards is left before it gets the list of drives.
  await flip(app, { operation: 'listDrives', answer: { delay: 2000 } })
  const asked: Request[] = []
  // Collects the requests for drives, so that the test can wait below until the delayed answers
  // have come, too.
  page.on('request', request => void (request.url().endsWith('/disk_info') && asked.push(request)))

  await page.evaluate(() => tessaryApi.messages.send('html-system-menu-item-clicked', 'NEW_PROJECT' as never))
  await page.getByTestId('trigger-new-ingest').click()
  await page.getByTestId('ingest-modal-get-started-button').click()
  await page.getByTestId('go-to-home').click()
  await flip(app, { drives: [await makeCard('EOS', 12), await makeCard('R5', 14)] })
  await Promise.all(asked.map(request => request.response()))
  await page.getByText('12 photos').waitFor()
  await page.getByRole('button', { name: 'Browse' }).click()
  await page.getByText('Add a backup folder').waitFor()
  // The start takes two seconds, so the Escape after the click comes while it is still under way.
  await flip(app, { operation: 'startIngest', answer: { delay: 2000, times: 1 } })
  await page.getByTestId('quick-ingest-confirm').click()
  await page.keyboard.press('Escape')
  await page.getByText('14 photos').waitFor()
  await opened(app)
  // The offer of the second card has to outlast the opening of the first shoot, and must not be
  // doubled by it.
  expect(await page.getByText('14 photos').count()).toBe(1)

  await page.getByRole('button', { name: 'Browse' }).click()
  await page.getByText('Add a backup folder').waitFor()
  const meta = { space_required: 1e9, ingest_size: 1e9, insufficient_volumes: [] }
  const body = { errors: [{ status: '507', meta }] }
  // The refusal comes a second later, when Escape has already been pressed, so the message has to
  // appear even without the dialog.
  await flip(app, { operation: 'startIngest', answer: { delay: 1000, status: 507, body, times: 1 } })
  await page.getByTestId('quick-ingest-confirm').click()
  await page.keyboard.press('Escape')
  await page.getByTestId('quick-ingest-modal').waitFor({ state: 'detached' })
  await page.getByText('Not enough space on destination drives').waitFor()
})

test('a card that is pulled out says so, and gives the rest once it is back; all get names, and a second card goes on', async () => {
  await using app = await start()
  const { page } = app
  const card = await makeCard('EOS', 12)
  // Slows the copying down, so that there is time to pull the card out in the middle.
  await flip(app, { drives: [card], slowness: 300 })
  await page.getByText('12 photos').waitFor()
  await page.getByTestId('quick-ingest-settings-button').click()
  await page.getByTestId('rename-files').click()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Browse' }).click()
  await page.getByTestId('quick-ingest-confirm').click()
  // At least one file has to be there already; otherwise nothing would show that the rest is added
  // to a started copy.
  await expect.poll(async () => (await readdir(`${home}/shoot`)).length).toBeGreaterThan(0)
  await rename(`${home}/EOS`, `${home}/pulled`)
  await flip(app, { drives: [], slowness: 0 })
  const resume = page.getByRole('button', { name: 'Resume Ingest' })
  await resume.waitFor()
  // The card is still away, so this first attempt has to fail and leave the button for another.
  await resume.click()
  await page.getByText('Failed to start copying').waitFor()
  // Changes the formula between the two halves. The names expected below still follow the one with
  // which the copying began.
  const usual = await replaceFormula(app, [{ key: '1', type: 'arbitraryText', param: 'next client' }])
  await rename(`${home}/pulled`, `${home}/EOS`)
  await resume.click()
  await opened(app)
  await replaceFormula(app, usual)
  const names = await readdir(`${home}/shoot`)
  expect(names).toHaveLength((await readdir(`${home}/EOS/DCIM/100`)).length)
  // Endings are cut off and doubles fall away in the set, as one photograph may have several
  // files. The numbers run from shoot_0001 for index 0 to shoot_0012 for index 11.
  expect(new Set(names.map(name => name.replace(/\.\w+$/, '')))).toEqual(
    new Set(Array.from({ length: 12 }, (_, at) => `shoot_${String(at + 1).padStart(4, '0')}`)),
  )

  /** Copies a card into the shoot. */
  const copyInto = async (drive: DriveResource, photos: string) => {
    // Empties the list of drives first, so that the card counts as newly put in, even if it was
    // there before.
    await flip(app, { drives: [] })
    await flip(app, { drives: [drive] })
    await page.getByText(photos).waitFor()
    await page.getByRole('button', { name: 'Browse' }).click()
    await page.getByTestId('quick-ingest-confirm').click()
    // The former shoot is still open, so without this line the next wait could be over before the
    // copying has begun.
    await page.getByTestId('ingest-view').waitFor()
    await opened(app)
  }
  const last = async () => (await readdir(`${home}/shoot`)).map(name => name.replace(/\.\w+$/, '')).at(-1)
  await copyInto(await makeCard('R5', 14), '14 photos')
  // The numbers go on after the first card: 12 + 14 = 26.
  await expect.poll(last).toBe('shoot_0026')
  await copyInto(card, '12 photos') // a card that is copied twice adds nothing
  expect(await last()).toBe('shoot_0026')
  expect(await imageCount(app)).toBe(26)
})
