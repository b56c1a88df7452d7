// Takes the picture at the top of the README: `vite build && node script/readmePicture.ts`.

import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { PROJECT_COMPLETE_MASK } from '../platform/engine/contract.ts'
import type { AppStore } from '../src/core/store.ts'
import { startApp, until } from '../test/e2e/app.ts'
import { makeShoot } from '../test/shoot.ts'

const size = { width: 1440, height: 900 }
/** The keys of somebody in the middle of culling, starting at the first photograph. */
const work = '5 x 3 4 2 5 x 4 3 5 4 x'.split(' ').flatMap(key => [key, 'ArrowDown'])

const home = await mkdtemp(join(tmpdir(), 'picture-'))
const folder = await makeShoot({ count: 60 }, join(home, 'Anna and Ben'))
await using app = await startApp({ folder })
const { page } = app
await page.setViewportSize(size)
await page.evaluate(() => {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  store.dispatch({ type: 'preferences/setTheme', payload: 'dark' })
  localStorage.setItem('disable-prompts', 'true')
})
await page.reload()
await until(() => isRead(page), 'The shoot is not read')
await page.addStyleTag({ content: '[data-testid$=toast] { display: none !important }' })
await page.keyboard.press('Home')
await page.keyboard.press('/')
for (const key of [...work, ...Array(4).fill('ArrowUp')]) {
  await page.keyboard.press(key)
  await page.waitForTimeout(200)
}
await page.waitForTimeout(5000) // until all pictures are sharp and no message is shown
const picture = await page.screenshot()
await sharp(picture)
  .webp({ quality: 82 })
  .toFile(join(import.meta.dirname, '../docs/culling.webp'))
await rm(home, { recursive: true, force: true })

function isRead(page: Page): Promise<boolean> {
  return page.evaluate(mask => {
    const { dt } = globalThis as unknown as { dt?: { store: AppStore } }
    const [project] = Object.values(dt?.store.getState().projects.projects ?? {})
    return !!project && (project.status & mask) === mask
  }, PROJECT_COMPLETE_MASK)
}
