import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { type App, closeWindow, startApp } from './app.ts'

const ratingOf = ({ page }: App) => page.getByTestId('active-image-rating').getByRole('img').getAttribute('aria-label')
const isTagged = ({ page }: App) => page.getByTestId('main-panel-tagged-checkbox').getAttribute('aria-checked')

test('keys that the photographer changes, here or in the file, hold everywhere and after a restart', async () => {
  const data = await mkdtemp(join(tmpdir(), 'tessary-keys-'))
  const folder = await makeShoot({ count: 6, size: 800 })
  try {
    await using app = await startApp({ folder, data })
    const { page } = app
    const { keyboard } = page
    await page.getByTestId('active-image-name').waitFor()
    await page.getByRole('option').first().click() // gives the thumbnail the focus

    await keyboard.press('Control+,')
    await page.getByTestId('shortcut-preference-menu').click()
    const row = page.getByTestId('shortcut-rate-3-star')
    await row.hover()
    await row.getByTestId('editable-shortcut-pencil-button').click()
    await keyboard.press('q')
    await row.getByRole('button', { name: 'Save' }).click()
    await page.getByRole('button', { name: 'View all keyboard shortcuts' }).click()
    const overview = page.getByTestId('shortcut-viewer')
    await overview.getByText('Apply star rating 3Q').waitFor()
    await keyboard.press('q')
    await expect.poll(() => ratingOf(app)).toBe('3 out of 5 stars')
    await keyboard.press('3') // this key no longer does anything
    await keyboard.press('Escape')
    await overview.waitFor({ state: 'detached' })

    await page.getByRole('button', { name: 'Menu', exact: true }).click()
    for (const name of ['Photo', 'Set Star Rating']) await page.getByRole('menuitem', { name }).click()
    await page.getByRole('menuitemradio', { name: '3 Star Rating Q', checked: true }).waitFor()
    for (let level = 0; level < 3; level++) await keyboard.press('Escape')

    const file = join(data, 'keyboard-preferences.json')
    await expect.poll(() => readFile(file, 'utf8')).toContain('"rate-3-star": "Q"')
    await writeFile(file, (await readFile(file, 'utf8')).replace('"tag-image": "default"', '"tag-image": "W"'))
    await page.evaluate(() => dispatchEvent(new Event('focus')))
    await page.getByTestId('main-panel-tagged-checkbox').hover()
    await page.getByRole('tooltip', { name: 'Tag image W' }).waitFor()
    await keyboard.press('w')
    await expect.poll(() => isTagged(app)).toBe('true')
    await closeWindow(page)
    await app.gone()

    await using again = await startApp({ folder, data })
    await again.page.getByTestId('active-image-name').waitFor()
    await again.page.keyboard.press('u')
    await expect.poll(() => isTagged(again)).toBe('false')
    for (const key of ['0', 'w', 'q']) await again.page.keyboard.press(key)
    await expect.poll(async () => [await ratingOf(again), await isTagged(again)]).toEqual(['3 out of 5 stars', 'true'])
  } finally {
    await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
})
