import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { chromium } from 'playwright-core'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { type App, type AppOptions, closeWindow, lastAct, launch, routeOf, startApp, until } from './app.ts'

const processOf = async (app: App, part: string) =>
  (await app.processes()).find(({ command }) => command.includes(part))!.id

test.each<[string, (app: App) => unknown]>([
  ['the window is closed', ({ page }) => closeWindow(page)],
  ['the main process gets TERM', app => app.process.kill('SIGTERM')],
  ['the main process is killed', app => app.process.kill('SIGKILL')],
  // Only the browser itself has this argument, not its pages.
  ['the browser is killed', async app => process.kill(await processOf(app, '--app='), 'SIGKILL')],
  [
    'it is ended while a drive hangs',
    async app => {
      const card = path.join(app.data, 'card') // a pipe into which nobody writes, so reading it never ends
      execFileSync('mkfifo', [card])
      const file = { assetId: '', type: 'jpg', isRootAssetFile: true, origin: card, destination: `${card}.jpg` }
      await app.page.evaluate(file => {
        void tessaryApi.fileSystem.transferFiles([file], 'copy', { subscribeToAbort() {} })
      }, file)
      await until(async () => (await readFile(path.join(app.data, 'logs/main.log'), 'utf8')).includes('Copying'))
      app.process.kill('SIGTERM')
    },
  ],
  [
    'the engine is killed, then the window closed',
    async app => {
      const before = await processOf(app, '--edit-workspace-dir')
      process.kill(before, 'SIGKILL')
      await until(async () => (await processOf(app, '--edit-workspace-dir').catch(() => before)) !== before)
      await closeWindow(app.page)
    },
  ],
  [
    'a view has failed, then the window is closed',
    async ({ page }) => {
      const damaged = { type: 'stateRestored', payload: { modals: null } }
      await page.evaluate(action => Object(globalThis).dt.store.dispatch(action), damaged).catch(() => {})
      await page.getByTestId('error-page').waitFor()
      await closeWindow(page)
    },
  ],
])('no process is left when %s', async (_, endIt) => {
  await using app = await startApp()
  await endIt(app)
  await app.gone()
})

test.each<[string, string, () => void]>([
  [
    'an ingest',
    'If you quit this ingest will be paused',
    () => {
      const payload = { id: 'i', projectId: 'p', status: 'Copying' }
      Object(globalThis).dt.store.dispatch({ type: 'projects/ingestionStatusUpdated', payload })
    },
  ],
  ['the editing of photographs that are shipped', 'not all your files will be transferred', shipPhotographs],
])('the window asks before it interrupts %s', async (_, warning, begin) => {
  await using app = await startApp()
  const { page } = app
  await page.evaluate(begin)
  await closeWindow(page)
  await page.getByTestId('confirmation-modal-cancel').click()
  await closeWindow(page)
  await page.getByText(warning).waitFor()
  await lastAct(page.getByTestId('confirmation-modal-confirm').click())
  await app.gone()
})

test('when a view has failed, no key rates what nobody sees, and support can be reached', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 3, size: 600 }) })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  const damaged = { type: 'stateRestored', payload: { user: null } }
  await page.evaluate(action => Object(globalThis).dt.store.dispatch(action), damaged).catch(() => {})
  await page.getByTestId('error-page').waitFor()
  await page.keyboard.press('5')
  const rating = ({ rating }: { rating?: number }) => rating ?? 0
  const { buckets } = await page.evaluate(() => Object(globalThis).dt.store.getState().images.images)
  expect(buckets.flat().map(rating)).toEqual([0, 0, 0])
  await page.getByText('Contact support').click()
  await page.getByText('Your logs are on this computer').waitFor()
})

test('a page that has crashed comes back, with what it was handed meanwhile, and carries out no link again', async () => {
  const folder = await makeShoot({ count: 3, size: 600 })
  await using app = await startApp()
  const { page } = app
  const hand = async (options: AppOptions) => once(await launch(app.data, options), 'exit')
  await hand({ args: ['orvelletessary://open?action=create-project'] })
  await until(async () => (await routeOf(page)) === '/project/new/source')
  await page.getByTestId('go-to-home').click()
  const session = await page.context().newCDPSession(page)
  session.send('Page.crash').catch(() => {})
  const log = () => readFile(path.join(app.data, 'logs', 'main.log'), 'utf8')
  await until(async () => (await log()).includes('The page has crashed'))
  await hand({ folder })
  const projects = async () => (await (await fetch(`${app.engine}/projects`)).json()).data
  await until(async () => (await projects()).length === 1)

  await until(async () => (await log()).split('Page loaded').length > 2)
  const [again] = (await chromium.connectOverCDP(app.debug)).contexts()[0]!.pages()
  await again!.getByTestId('active-image-name').waitFor()
  expect(await again!.getByRole('tablist', { name: 'Main Tabs' }).getByRole('tab').count()).toBe(1)

  await again!.keyboard.press('Control+,')
  await again!.getByRole('dialog').waitFor()
  await hand({ folder })
  await again!.getByRole('dialog').waitFor({ state: 'detached' })
})

test('a reload does not end the program, and is over before the window can be closed', async () => {
  await using app = await startApp()
  for (const reload of [
    () => tessaryApi.messages.send('html-system-menu-item-clicked', 'RELOAD'),
    () => location.reload(),
  ]) {
    const loaded = app.page.waitForEvent('load')
    await app.page.evaluate(reload)
    await loaded
    await app.page.waitForFunction(() => document.getElementById('root')!.childElementCount)
  }
  const log = await readFile(path.join(app.data, 'logs', 'main.log'), 'utf8')
  expect(log).not.toContain('window close received')

  await app.page.evaluate(shipPhotographs)
  await app.page.keyboard.press('Control+r')
  await app.page.getByText('not all your files will be transferred').waitFor()
  const loaded = app.page.waitForEvent('load')
  await app.page.getByTestId('confirmation-modal-confirm').click()
  await loaded
})

function shipPhotographs(): void {
  const snapshot = { projectId: 'p', operations: [], operationsByType: {}, currentOperation: { type: 'edit' } }
  Object(globalThis).dt.shipManager.run({ getSnapshot: () => snapshot, subscribe() {}, run() {} })
}
