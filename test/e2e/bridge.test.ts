/*
 * Checks what the page can reach through tessaryApi, such as dialogs, stored settings, messages
 * and file paths, and what the desktop does in return. One app is started for the whole file, so
 * the tests share its page and its data folder, and what one of them leaves behind is still there
 * for the next. Calls run inside the page and hand back plain values, which are compared here.
 * Where the effect lies outside the page, the programs recorded by the app or the browser's own
 * list of targets are read instead.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type {} from '../../src/shell/api.ts'
import { type App, startApp, until } from './app.ts'

let app: App
let page: Page
beforeAll(async () => {
  const LC_ALL = 'de_DE.UTF-8' // this locale may not be installed
  // The answers are used up in order: the first dialog gives two folders, and the second gets
  // null, which the page sees as cancelled with an empty list.
  app = await startApp({ env: { LC_ALL, TESSARY_DIALOG_ANSWERS: '[["/photos/one", "/photos/two"], null]' } })
  page = app.page
})
// If the start failed, app was never assigned, and the question mark keeps this hook from adding a
// second error to the first.
afterAll(() => app?.end())

test('file dialogs answer, or were cancelled', async () => {
  const choose = () => page.evaluate(() => tessaryApi.dialog.showOpenDialog({ properties: ['openDirectory'] }))
  expect(await choose()).toEqual({ canceled: false, filePaths: ['/photos/one', '/photos/two'] })
  expect(await choose()).toEqual({ canceled: true, filePaths: [] })
})

test('the page speaks the language of the system', async () => {
  expect(await page.evaluate(() => document.documentElement.lang)).toBe('de')
})

test('flags, keys and secrets are kept', async () => {
  const found = await page.evaluate(async () => {
    const { featureFlags, keyboardPreferences, secrets, init } = tessaryApi
    await featureFlags.write({ beta: 'on' })
    // Both writes are under way at once, and the later one has to win: the read below expects
    // 'default' and not 'F9'.
    await Promise.all([keyboardPreferences.write({ undo: 'F9' }), keyboardPreferences.write({ undo: 'default' })])
    // A flag just written is not seen until init has run again, so this gives false and the same
    // question after init gives 'on'.
    const before = featureFlags.hasFlag('beta')
    await init()
    const hidden = await secrets.protect('token ü')
    // The name toString exists on every ordinary object, so false here shows that inherited
    // properties do not count as flags. The last entry shows that text which was never protected
    // yields undefined instead of an exception.
    return [
      before,
      featureFlags.hasFlag('beta'),
      featureFlags.hasFlag('toString'),
      await keyboardPreferences.read(),
    ].concat([hidden.includes('token'), await secrets.unprotect(hidden), await secrets.unprotect('AAAA')])
  })
  expect(found).toEqual([false, 'on', false, { undo: 'default' }, false, 'token ü', undefined])
})

test('a message reaches all listeners, though one of them fails', async () => {
  const heard = await page.evaluate(() => {
    const { messages } = tessaryApi
    return new Promise(done => {
      let failure: string | undefined
      addEventListener('error', ({ message }) => {
        failure = message
      })
      // The failing listener is registered first, so the second can answer only if the exception
      // did not stop the delivery. The error event has filled in failure by then, which is why
      // both values can be returned together.
      messages.once('system-menu-item-clicked', () => {
        throw new Error('broken')
      })
      messages.once('system-menu-item-clicked', (_, { action }) => done([failure, action]))
      messages.send('html-system-menu-item-clicked', 'NOTHING')
    })
  })
  expect(heard).toEqual(['Uncaught Error: broken', 'NOTHING'])
})

test('the window has its own sign in the task bar', async () => {
  const icon = () => fetch(document.querySelector<HTMLLinkElement>('link[rel=icon]')!.href)
  // The function is sent as text and called in the page, so it may use nothing from the scope
  // around it.
  expect(await page.evaluate(`(${icon})().then(answer => answer.headers.get('content-type'))`)).toContain('svg')
})

test('whether something is a folder is known at once', async () => {
  const ask = (place: string) => page.evaluate(asked => tessaryApi.fileHelper.isDirectory(asked), place)
  expect([await ask(app.data), await ask(path.join(app.data, 'lock'))]).toEqual([true, false])
  await expect(ask('/no/such/place')).rejects.toThrow('ENOENT')
})

test('dropped files and folders tell where they lie', async () => {
  const folder = path.join(app.data, 'Ordner für Bilder')
  const file = path.join(app.data, 'gezöge.jpg')
  await Promise.all([mkdir(folder), writeFile(file, '')])
  const client = await page.context().newCDPSession(page)
  const drop = async () => {
    const data = { items: [], files: [folder, file], dragOperationsMask: 1 }
    // The browser expects a drag to enter and move before it drops, so the three events are sent
    // in this order.
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await client.send('Input.dispatchDragEvent', { type, x: 200, y: 200, data })
  }
  await drop() // no element accepts files yet, and the page must not open them
  await page.evaluate(() => {
    // Without preventDefault on dragover the browser refuses the drop, and the listener below
    // would never be called.
    addEventListener('dragover', event => event.preventDefault(), { capture: true })
    addEventListener('drop', event => {
      const paths = [...event.dataTransfer!.files].map(tessaryApi.fileHelper.getFilePath)
      Object.assign(window, { dropped: paths })
    })
  })
  await drop()
  const dropped = () => page.evaluate(() => (window as unknown as { dropped?: string[] }).dropped)
  await until(dropped)
  expect(await dropped()).toEqual([folder, file])
})

test('links open in the user’s browser, and nothing else does', async () => {
  await page.evaluate(() => {
    for (const address of ['https://orvelle.example/help', 'file:///etc/passwd', 'vscode://x']) {
      const link = Object.assign(document.createElement('a'), { href: address, target: '_blank' })
      document.body.append(link)
      link.click()
      link.remove()
      // Each address is tried twice, by a clicked link and by open, so the one web address is
      // expected two times below and the other two not at all.
      open(address)
    }
    tessaryApi.messages.send('open-with-finder', '/photos/one')
  })
  const started = async () => (await app.recorded()).filter(({ program }) => program !== 'register-scheme')
  // The message to show a folder was sent after the links, so its gdbus call serves as the sign
  // that the links have had their turn. Without it, a missing xdg-open might just be a late one.
  await until(async () => (await started()).some(({ program }) => program === 'gdbus'))
  const opened = (await started()).filter(({ program }) => program === 'xdg-open')
  expect(opened.map(({ args }) => args)).toEqual([['https://orvelle.example/help'], ['https://orvelle.example/help']])
  // A page that `open` has created is closed at once.
  const browser = await page.context().browser()!.newBrowserCDPSession()
  const pages = async () => (await browser.send('Target.getTargets')).targetInfos.filter(({ type }) => type === 'page')
  await expect.poll(pages).toHaveLength(1)
})
