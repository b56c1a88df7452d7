/*
 * Ends the program in several hard ways and checks what the next start still knows. The first test
 * starts it three times on one data folder, so each start finds what the former one left: ratings,
 * the theme and finally a damaged page state. The second test crashes just the page, at the moment
 * when a rating is noted in the browser but not yet taken by the engine. Both use the same small
 * shoot.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { AssetResource } from '../../platform/engine/contract.ts'
import type { AppStore, RootState } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { type App, startApp, until } from './app.ts'

let home: string
let folder: string
beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), 'restart-'))
  folder = await makeShoot({ count: 4, size: 600 }, join(home, 'shoot'))
})
afterAll(() => rm(home, { recursive: true, force: true }))

test('ratings, an undo and settings outlive a crash and Ctrl+C; damaged settings do not keep the program from starting', async () => {
  const data = join(home, 'data')
  await using first = await startApp({ folder, data })
  await until(() => state(first.page, ({ viewer }) => viewer.activeImageId))
  // The first photograph gets 3 stars and the second gets 5, which the undo takes back, so 3, 0,
  // 0, 0 must remain.
  for (const key of ['3', 'ArrowDown', '5', 'Control+z']) await first.page.keyboard.press(key)
  const ratings = (page: Page) =>
    state(page, ({ images }) => images.images.buckets.flat().map(image => image.rating ?? 0))
  expect(await ratings(first.page)).toEqual([3, 0, 0, 0])
  for (const theme of ['light', 'dark']) {
    await first.page.evaluate(payload => dt.store.dispatch({ type: 'preferences/setTheme', payload }), theme)
    await until(() => isOnDisk(data, `"theme":"${theme}"`), 'The browser keeps it to itself for long')
  }
  await first.end() // kills all processes at once

  await using second = await startApp({ folder, data })
  await until(async () => (await ratings(second.page)).length === 4)
  expect(await ratings(second.page)).toEqual([3, 0, 0, 0])
  expect(await state(second.page, ({ preferences }) => preferences.theme)).toBe('dark')
  const { theme } = JSON.parse(await readFile(join(data, 'settings.json'), 'utf8'))
  expect(theme).toBe('dark') // the next window is dark from the beginning
  expect(await second.page.evaluate(() => tessaryApi.runManager.isFirstRun())).toBe(false)
  await second.page.evaluate(() => {
    localStorage.setItem('root', '{"version":38,"state":{"pref')
    Storage.prototype.setItem = () => {} // the page would save its state again when it closes
  })
  await killed(second)

  await using third = await startApp({ folder, data })
  await until(async () => (await ratings(third.page)).length === 4)
  // The stored text breaks off in the middle and cannot be parsed, so the theme is 'system' again
  // and not dark, while the photographs are still listed.
  expect(await state(third.page, ({ preferences }) => preferences.theme)).toBe('system')
  await third.page.evaluate(() => dt.store.dispatch({ type: 'preferences/setTheme', payload: 'light' }))
  process.kill(-third.process.pid!, 'SIGINT') // Ctrl+C in a terminal reaches all programs of the group
  await third.gone()
  expect(await isOnDisk(data, '"theme":"light"')).toBe(true)
})

test('a star that the engine has not taken yet is there again after a crash of the page', async () => {
  await using app = await startApp({ folder, env: { QUORRIN_TEST_SWITCHES: 'true' } })
  const { page, engine } = app
  await until(() => state(page, ({ viewer }) => viewer.activeImageId))
  // The engine turns down one request and would take the next, so the star has to be sent again to
  // arrive.
  const body = JSON.stringify({ operation: 'bulkUpdateMetadata', answer: { status: 503, times: 1 } })
  await fetch(`${engine}/_test`, { method: 'POST', body })
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype
    IDBObjectStore.prototype.put = function (value, key) {
      if (key === 'unsaved-edits') queueMicrotask(() => alert('The page hangs')) // and does not hear what is written
      return put.call(this, value, key)
    }
  })
  const hangs = page.waitForEvent('dialog')
  // Not awaited, because the key press may not return while the alert blocks the page. The wait
  // for the dialog is set up before it for the same reason: the alert can open at once.
  page.keyboard.press('5').catch(() => {})
  await hangs
  for (const { id, command } of await app.processes())
    if (command.includes('--type=renderer')) process.kill(id, 'SIGKILL')
  const read = async (path: string) => (await (await fetch(`${engine}/projects${path}`)).json()).data
  const [project] = await read('')
  const ratings = async () =>
    (await read(`/${project.id}/assets`)).map((image: AssetResource) => image.attributes.rating)
  await expect.poll(ratings).toContain(5)
})

declare global {
  var dt: { store: AppStore }
}
/**
 * The function travels to the page as text and is called there with the state, so it must not use
 * variables from around it. Its result has to be serializable.
 */
const state = <Value>(page: Page, read: (state: RootState) => Value): Promise<Value> =>
  page.evaluate(`(${read})(dt.store.getState())`)

async function isOnDisk(data: string, text: string): Promise<boolean> {
  const folder = join(data, 'page/Default/Local Storage/leveldb')
  // LevelDB appends recent writes to its .log files. Reading them as latin1 turns every byte into
  // one character, so binary parts do not disturb the search for plain text.
  const logs = (await readdir(folder)).filter(name => name.endsWith('.log'))
  const texts = await Promise.all(logs.map(name => readFile(join(folder, name), 'latin1')))
  return texts.some(stored => stored.includes(text))
}

async function killed(app: App): Promise<void> {
  // The signal goes to the main process alone, unlike end, which is called last to clear up
  // whatever is left.
  app.process.kill('SIGKILL')
  await app.gone()
  await app.end()
}
