// Measures how fast RAW files are shipped, and how fast culling another shoot is meanwhile, with the real engine and
// real files. A number in the command sets how many there are. It prints numbers and checks nothing.

import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { PROJECT_COMPLETE_MASK } from '../../platform/engine/contract.ts'
import type { AppStore } from '../../src/core/store.ts'
import type { ShipTransactionSnapshot } from '../../src/ship/model/operations.ts'
import { launch, startApp } from '../../test/e2e/app.ts'
import { makeShoot } from '../../test/shoot.ts'
import { paintedAfterKey, timeKeys } from './timeKeys.ts'

declare const dt: { store: AppStore; shipManager: { getSnapshot(): ShipTransactionSnapshot | undefined } }

const count = Number(process.argv[2] ?? 5000)
const CULLED = 300
const home = await mkdtemp(join(tmpdir(), 'tessary-shipping-'))
const [shipped, copies] = [join(home, 'shipped'), join(home, 'copies')]
await mkdir(copies)
try {
  await makeShoot({ count, size: 600, raw: true }, shipped)
  const culled = await makeShoot({ count: CULLED })
  await using app = await startApp({
    folder: shipped,
    env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[copies]]), BENCHMARK_TEST: 'true' },
  })
  const { page } = app
  await page.setViewportSize({ width: 1920, height: 1080 })
  await page.evaluate(timeKeys)
  // The shoots are opened one after the other, the one to ship first. measure() relies on this
  // order when it takes the first tab for shipping and the last for culling.
  await scanned(page, 1)
  await launch(app.data, { folder: culled })
  await scanned(page, 2)
  console.log(`${count.toLocaleString('en')} RAW files`)
  await measure(page, 'nothing is shipped')
  await measure(page, 'decisions written, files copied', async () => {
    await page.keyboard.press('4')
    await page.getByRole('button', { name: 'Menu', exact: true }).click()
    for (const name of ['File', 'Copy Files...']) await page.getByRole('menuitem', { name }).click()
  })
  await measure(page, 'edited with an AI preset', () => edit(page))
} finally {
  await rm(home, { recursive: true, force: true, maxRetries: 5 })
}

/** Waits until the engine has finished this many shoots. */
async function scanned(page: Page, shoots: number): Promise<void> {
  // Runs in the page, so both values come in as an argument. The number must match exactly, which
  // is why the caller counts up from 1 to 2 as it opens shoots.
  const areComplete = ({ shoots, mask }: { shoots: number; mask: number }) => {
    const { projects } = dt.store.getState().projects
    const complete = Object.values(projects).filter(({ status }) => (status & mask) === mask)
    return complete.length === shoots
  }
  // A timeout of 0 turns off Playwright's time limit, since reading thousands of files can take
  // longer. The store is checked once a second.
  await page.waitForFunction(areComplete, { shoots, mask: PROJECT_COMPLETE_MASK }, { timeout: 0, polling: 1000 })
}

/** Ships the first shoot and moves through the second until the shipment is done. */
async function measure(page: Page, name: string, ship?: () => Promise<void>): Promise<void> {
  // All photographs are selected before ship() runs, because both callbacks act on the selection.
  if (ship) {
    await page.getByRole('tab').first().click()
    await page.keyboard.press('Control+a')
    await ship()
  }
  // The clock starts once ship() has returned, so the clicks that start a shipment aren't counted,
  // but the change of tab is.
  const start = performance.now()
  await page.getByRole('tab').last().click()
  await page
    .getByTestId('active-image-position')
    .filter({ hasText: `of ${CULLED}` })
    .waitFor()
  await page.keyboard.press('Home')
  const times: number[] = []
  // 0 means that the shipment is still running. Without one, the value is above 0 from the start,
  // so the loop ends after 150 presses and never asks about operations.
  let shippedAfter = ship ? 0 : start
  for (let press = 0; press < 150 || !shippedAfter; press++) {
    // Goes down for 150 presses, then up for 150, and so on. However long the shipment takes, the
    // selection keeps moving instead of stopping at the last photograph, where a key would change
    // nothing.
    await page.keyboard.press(press % CULLED < CULLED / 2 ? 'ArrowDown' : 'ArrowUp')
    times.push(await paintedAfterKey(page))
    // Checked once per press, so the measured end can be late by one round: the pause of 100 ms
    // plus the key and its paint.
    if (!shippedAfter && !(await isShipping(page))) shippedAfter = performance.now() - start
    await new Promise(pause => setTimeout(pause, 100))
  }
  times.sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor(times.length * part)]!.toFixed(1)
  const done = ship ? `${(shippedAfter / 1000).toFixed()} s, ${await shippedCount(page)} shipped; ` : ''
  console.log(`  ${name.padEnd(40)}${done}arrow key: median ${at(0.5)} ms, p95 ${at(0.95)} ms`)
  if (!ship) return
  // The result is dismissed in the tab that shipped, which leaves the app ready for the next call.
  await page.getByRole('tab').first().click()
  await page.getByRole('button', { name: 'Done', exact: true }).click()
}

/** Edits all selected photographs with the first preset. */
async function edit(page: Page): Promise<void> {
  // Needs the selection made by measure(). Space flips each switch from its current state, so the
  // outcome depends on how the switches stood before.
  await page.keyboard.press('Control+e')
  await page.getByTestId('images-to-ship-select').click()
  await page.getByText('Selected images').click()
  await page.getByRole('switch', { name: 'Open in editing program' }).press('Space')
  await page.getByTestId('apply-style-toggle').press('Space')
  await page.getByTestId('ship-images').click()
}

function isShipping(page: Page): Promise<boolean> {
  return page.evaluate(() => {
    // Without a snapshot the list is empty and the answer is false, the same as when each
    // operation has ended.
    const operations = dt.shipManager.getSnapshot()?.operations ?? []
    return operations.some(({ status }) => status === 'waiting' || status === 'inProgress')
  })
}

/** Returns how many photographs the last operation has finished. */
function shippedCount(page: Page): Promise<number> {
  // Gives 0 while there is no snapshot, no operation or no result yet, so measure() asks only
  // after the loop has seen the shipment end.
  return page.evaluate(() => dt.shipManager.getSnapshot()?.operations.at(-1)?.result?.succeeded.length ?? 0)
}
