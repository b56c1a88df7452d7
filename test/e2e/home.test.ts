/*
 * Takes shoots through their life on the home screen, from being dropped to being archived and
 * restored. Files arrive as drag events over the DevTools protocol, and most later steps use the
 * keyboard, so they depend on where the focus was left by the step before. The order of drops also
 * matters, as it decides the order of the cards.
 */
import { mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { type App, routeOf, startApp, until } from './app.ts'

/** Drops files onto the window, as from a file manager. */
async function drop({ page }: App, ...files: string[]): Promise<void> {
  const client = await page.context().newCDPSession(page)
  // A mask of 1 offers the files for copying. The three events follow in the order in which a
  // browser gets them from a real drag.
  const data = { items: [], files, dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await client.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data })
}

test('shoots are dropped on the window, and found, opened, archived and restored without a mouse', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-home-'))
  // These are only paths so far; the last one comes into being when a folder is renamed to it
  // below.
  const [smith, jones, empty, moved] = ['Smith', 'Jones', 'empty', 'moved'].map(name => join(home, name)) as string[]
  await makeShoot({ count: 3, size: 800 }, smith!)
  await makeShoot({ count: 3, size: 800 }, jones!)
  await mkdir(empty!)
  try {
    await using app = await startApp({ env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[moved]]) } })
    const { page } = app
    const { keyboard } = page
    const photograph = page.getByTestId('active-image-name')

    await drop(app, smith!, jones!)
    await page.getByText('You can only select images from one folder!').waitFor()
    await drop(app, empty!)
    await page.getByText('did not contain any images').waitFor()
    // Neither of the two refused drops may have left a project in the engine.
    expect((await (await fetch(`${app.engine}/projects`)).json()).data).toEqual([])
    for (const folder of [smith!, jones!]) {
      await drop(app, folder)
      await until(async () => (await routeOf(page)) === '/project/loupe')
      await photograph.waitFor()
      await page.getByTestId('go-to-home').click()
    }

    const card = (name: string) => page.getByRole('listitem', { name })
    // From the button before the list, the first Tab reaches the shoot dropped last and the second
    // Tab the one dropped first.
    await page.getByTestId('create-new-project').focus()
    await keyboard.press('Tab')
    await keyboard.press('Tab') // the newest shoot comes first
    await keyboard.press('Space')
    await expect.poll(() => card('Smith').getAttribute('aria-current')).toBe('true')
    await keyboard.press('Enter')
    await photograph.waitFor()
    await page.getByTestId('go-to-home').click()

    // After cancelling a deletion, the card has the focus again, so the next key opens the shoot.
    await card('Smith').click()
    await page.getByTestId('project-toolbar-delete').click()
    await page.getByTestId('delete-project-modal').waitFor()
    await keyboard.press('Escape')
    await keyboard.press('Enter')
    await photograph.waitFor()
    await page.getByTestId('go-to-home').click()
    await keyboard.press('Control+a')
    // Control+A must not mark the text of the page, as a browser does by default.
    expect(await page.evaluate(() => String(getSelection()))).toBe('')

    await card('Smith').focus()
    await keyboard.press('Space')
    await page.getByTestId('project-toolbar-archive').focus()
    await keyboard.press('Enter')
    await card('Smith').waitFor({ state: 'detached' })
    // The folder moves while its shoot is archived, to the place that the prepared answer for the
    // folder dialog names. Restoring has to go on from there.
    await rename(smith!, moved!)
    await page.getByTestId('projects-tab-archived').focus()
    await keyboard.press('Enter')
    await card('Smith').focus()
    await keyboard.press('Space')
    await page.getByTestId('project-toolbar-delete').click()
    await page.getByTestId('delete-project-modal').waitFor()
    for (const key of ['Escape', 'Enter', 'Enter']) await keyboard.press(key)
    await page.getByTestId('project-toolbar-restore').focus()
    await keyboard.press('Enter')
    await page.getByText('Project successfully restored').waitFor()
    // The tab is disabled again once no archived shoot is left.
    await page.locator('[data-testid=projects-tab-archived]:disabled').waitFor()
    await card('Smith').waitFor()
    await card('Smith').dblclick()
    await photograph.waitFor()
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
