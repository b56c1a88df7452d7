import { copyFile, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { jpegFile } from '../camera.ts'
import { makeShoot } from '../shoot.ts'
import { type App, startApp } from './app.ts'

async function choose({ page }: App, ...path: string[]): Promise<void> {
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  for (const name of path) await page.getByRole('menuitem', { name }).click()
}

/** Returns the folder of the open project, or undefined while its files are still being read. */
function folderInForce(): string | undefined {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  const [project] = Object.values(store.getState().projects.projects)
  return project!.status & 2 ? project!.path : undefined
}

test('the menu rates, follows a folder that has moved, and finds what has come to it', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-menu-'))
  const [folder, moved] = [join(home, 'card'), join(home, 'wedding')]
  await makeShoot({ count: 5, size: 800 }, folder)
  const picture = await readFile(join(import.meta.dirname, '../photographs/bowl.jpg'))
  const shot = { capturedAt: Date.UTC(2026, 0, 1), orientation: 1, camera: '', serial: '' }
  const writeFirst = (folder: string, lens: string) =>
    writeFile(join(folder, 'first.jpg'), jpegFile(picture, { ...shot, lens }))
  await writeFirst(folder, '35mm F1.4')
  try {
    await using app = await startApp({ folder, env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[moved]]) } })
    const part = (name: string) => app.page.getByTestId(`active-image-${name}`)
    const rating = () => part('rating').getByRole('img').getAttribute('aria-label')
    await part('name').waitFor()
    await choose(app, 'Photo', 'Set Star Rating', '4 Star Rating')
    await expect.poll(rating).toBe('4 out of 5 stars')

    const button = app.page.getByRole('button', { name: 'Menu', exact: true })
    await button.click()
    await button.click()
    await app.page.keyboard.press('ArrowDown') // the photographs receive the keys again
    await app.page.keyboard.press('ArrowUp')
    await expect.poll(rating).toBe('4 out of 5 stars')
    expect(await app.page.getByRole('menu').count()).toBe(0)

    const rated = await part('name').textContent()
    await rename(folder, moved)
    await choose(app, 'File', 'Change Source Folder')
    await expect.poll(() => app.page.evaluate(folderInForce)).toBe(moved)
    await app.page.getByRole('button', { name: 'Info' }).click()
    await app.page.getByText('35mm F1.4').waitFor()
    const [file] = await readdir(moved)
    await copyFile(join(moved, file!), join(moved, 'added.jpg'))
    await writeFirst(moved, '85mm F1.8')
    await choose(app, 'File', 'Refresh Source Folder')
    await expect.poll(() => part('position').textContent()).toContain('of 7')
    expect([await part('name').textContent(), await rating()]).toEqual([rated, '4 out of 5 stars'])
    await app.page.getByText('85mm F1.8').waitFor()
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
