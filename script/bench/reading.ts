// Measures how fast culling one shoot is while another is being read, with the real engine and real files: holding an
// arrow key and pressing single keys. A number in the command sets how many photographs are read. It prints numbers and
// checks nothing.

import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { PROJECT_COMPLETE_MASK } from '../../platform/engine/contract.ts'
import type { AppStore } from '../../src/core/store.ts'
import { launch, startApp } from '../../test/e2e/app.ts'
import { makeShoot } from '../../test/shoot.ts'
import { timeKeys } from './timeKeys.ts'

declare const dt: { store: AppStore }

const count = Number(process.argv[2] ?? 1000)
const CULLED = 300
const home = await mkdtemp(join(tmpdir(), 'tessary-reading-'))
try {
  const read = await makeShoot({ count }, join(home, 'read'))
  await using app = await startApp({ folder: await makeShoot({ count: CULLED }), env: { BENCHMARK_TEST: 'true' } })
  const { page } = app
  await page.setViewportSize({ width: 1920, height: 1080 })
  await page.evaluate(timeKeys)
  // The app's own shoot must be complete first, or the baseline would already contain the load it
  // is compared with.
  while ((await unread(page)) > 0) await pause(1000)
  await measure(page, 'nothing is read')
  await launch(app.data, { folder: read })
  // With everything read the count is 0, so a rise above 0 shows that the new shoot has reached
  // the store.
  while ((await unread(page)) === 0) await pause(100)
  await page.getByRole('tab').first().click()
  await page
    .getByTestId('active-image-position')
    .filter({ hasText: `of ${CULLED}` })
    .waitFor()
  await pause(5000)
  await measure(page, 'another shoot is read')
  if ((await unread(page)) === 0) console.log('  All was read before the end: take more photographs.')
} finally {
  await rm(home, { recursive: true, force: true, maxRetries: 5 })
}

function unread(page: Page): Promise<number> {
  // This function runs in the page, which can't see the imports here, so the mask is passed in.
  // One missing bit is enough to count as unread: with a mask of 6, a status of 2 still counts.
  return page.evaluate(mask => {
    const projects = Object.values(dt.store.getState().projects.projects)
    return projects.filter(({ status }) => (status & mask) !== mask).length
  }, PROJECT_COMPLETE_MASK)
}

async function measure(page: Page, name: string): Promise<void> {
  // Each row holds the pause after a press in ms and the number of presses. Both numbers stay
  // below CULLED, so moving down from the first photograph doesn't run into the end.
  for (const [how, every, presses] of [
    ['held', 33, 250],
    ['single keys', 700, 40],
  ] as const) {
    await page.keyboard.press('Home')
    await pause(1000)
    await page.evaluate(() => Object.assign(globalThis, { times: [] }))
    for (let press = 0; press < presses; press++) {
      await page.keyboard.down('ArrowDown')
      // Not awaited, so that a slow paint doesn't stretch the rhythm of the presses. The times may
      // arrive out of order, which the sorting below makes harmless.
      void page.evaluate(async () => {
        const { painted, times } = globalThis as unknown as { painted: Promise<number>; times: number[] }
        times.push(await painted)
      })
      // A held key stays down between presses, so the page receives the later ones as repeats.
      if (every > 100) await page.keyboard.up('ArrowDown')
      await pause(every)
    }
    await page.keyboard.up('ArrowDown')
    const times = await page.evaluate(() => (globalThis as unknown as { times: number[] }).times)
    times.sort((a, b) => a - b)
    // With 250 times, 0.95 gives index 237, the 238th smallest.
    const at = (part: number) => times[Math.floor(times.length * part)]!.toFixed(1)
    console.log(`  ${`${name}, ${how}`.padEnd(40)}median ${at(0.5)} ms, p95 ${at(0.95)} ms`)
  }
}

function pause(ms: number): Promise<void> {
  return new Promise(done => setTimeout(done, ms))
}
