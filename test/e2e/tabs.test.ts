/*
 * Opens three copies of one shoot in tabs, then clicks, drags, closes and switches them, and
 * starts the program again on the same data. `tabs` turns the tab strip into a short list that
 * shows order and active tab at once, and `photograph` tells the position within a shoot. The
 * second start gets no folder, so what it shows comes from the data folder. Its last part moves a
 * shoot's folder away and back while the program runs.
 */
import { cp, mkdtemp, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { type App, closeWindow, routeOf, startApp } from './app.ts'

/**
 * `tabs` cuts a tab's text at the first space, so these names have to be single words.
 */
const names = ['Wedding', 'Portraits', 'Concert']
const photograph = ({ page }: App) => page.getByTestId('active-image-name').textContent()
/** Returns the names of the tabs. The active one ends with "!". */
const tabs = async ({ page }: App) => {
  const found = await page.getByRole('tablist', { name: 'Main Tabs' }).getByRole('tab').all()
  return Promise.all(
    found.map(async tab => {
      const isActive = (await tab.getAttribute('aria-selected')) === 'true'
      return `${(await tab.textContent())!.split(' ')[0]}${isActive ? '!' : ''}`
    }),
  )
}

test('shoots stand in tabs: each comes back as it was left, in the order of the photographer, also after a restart', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-tabs-'))
  const at = (name: string) => join(home, name)
  const shoot = await makeShoot({ count: 12, size: 1200 })
  // The copies hold the same file names, so a changed photograph name means another position, not
  // merely another shoot.
  for (const name of names) await cp(shoot, at(name), { recursive: true })
  // One list of paths for each folder dialog, in the order in which the loop below opens them:
  // Portraits, then Concert.
  const answers = JSON.stringify(names.slice(1).map(name => [at(name)]))
  try {
    {
      await using app = await startApp({
        data: at('data'),
        folder: at('Wedding'),
        env: { TESSARY_DIALOG_ANSWERS: answers },
      })
      const { page } = app
      const tab = (name: string) => page.getByRole('tab', { name })
      for (const name of names.slice(1)) {
        await page.getByTestId('create-new-project-toolbar').click()
        await page.getByRole('button', { name: 'Choose a folder' }).click()
        await tab(name).waitFor()
      }
      const first = await photograph(app)
      await page.keyboard.press('End')
      await expect.poll(() => photograph(app)).not.toBe(first)
      // Concert was opened last, so this is its last photograph, while Wedding still stands
      // elsewhere.
      const left = await photograph(app)

      const wedding = (await tab('Wedding').boundingBox())!
      await page.mouse.move(wedding.x + 40, wedding.y + 15)
      await page.mouse.down()
      // Eight pixels between press and release must not count as a drag.
      await page.mouse.move(wedding.x + 48, wedding.y + 15, { steps: 4 }) // still a click
      await page.mouse.up()
      await expect.poll(() => photograph(app)).not.toBe(left)
      await tab('Concert').click()
      expect(await photograph(app)).toBe(left)

      const [from, to] = [(await tab('Concert').boundingBox())!, (await tab('Wedding').boundingBox())!]
      await page.mouse.move(from.x + 40, from.y + 15)
      await page.mouse.down()
      // The pointer travels in 20 small moves, as a hand would, instead of jumping to the goal.
      await page.mouse.move(to.x + 20, to.y + 15, { steps: 20 })
      await page.mouse.up()
      await expect.poll(() => tabs(app)).toEqual(['Concert!', 'Wedding', 'Portraits'])
      // The middle button closes Wedding although Concert is the active tab, which leaves two tabs
      // for Control+Tab to switch between.
      await tab('Wedding').click({ button: 'middle' })
      await page.keyboard.press('Control+Tab')
      await expect.poll(() => tabs(app)).toEqual(['Concert', 'Portraits!'])
      await closeWindow(page)
      await app.gone()
    }
    await using again = await startApp({ data: at('data') })
    await expect.poll(() => tabs(again)).toEqual(['Concert', 'Portraits'])
    // After a restart no tab is active, and the first Control+Tab goes to the first one.
    expect(await routeOf(again.page)).toBe('/projects')
    await again.page.keyboard.press('Control+Tab')
    await expect.poll(() => tabs(again)).toEqual(['Concert!', 'Portraits'])
    await rename(at('Portraits'), at('away'))
    await again.page.getByRole('tab', { name: 'Portraits' }).click()
    const checkAgain = again.page.getByRole('button', { name: 'Check Again' })
    await checkAgain.waitFor()
    await again.page.keyboard.press('5') // no photograph is visible, so none may be rated
    await rename(at('away'), at('Portraits'))
    await checkAgain.evaluateAll(([button]) => (button as HTMLElement)?.click()) // it may already be gone
    const rating = again.page.getByTestId('active-image-rating').getByRole('img')
    // Had the "5" pressed while the folder was away been kept, five stars would show here.
    expect(await rating.getAttribute('aria-label')).toBe('0 out of 5 stars')
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
