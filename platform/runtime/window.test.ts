import { once } from 'node:events'
import { chmod, mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { findBrowser } from './browser.ts'
import { openBrowserWindow } from './openWindow.ts'
import type { WindowOptions } from './types.ts'
import { type BrowserSetting, START_ADDRESS } from './window.ts'

let home: string
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'window-'))
})
afterEach(() => rm(home, { recursive: true, force: true, maxRetries: 5 }))

const openWindow = (program = findBrowser()!, more: Partial<BrowserSetting & WindowOptions> = {}) =>
  openBrowserWindow(
    {
      ...{ program, profile: join(home, 'profile'), headless: true, debugPort: undefined, locale: 'en' },
      ...{ patience: 3000, openExternal() {}, handOn() {}, onClosed() {}, ...more },
    },
    {
      title: 'Test',
      colours: { light: '#fff', dark: '#000' },
      bounds: { x: 0, y: 0, width: 800, height: 600 },
      minimum: { width: 400, height: 300 },
      page: home,
      userAgentPrefix: 'test',
      bridge: async () => '() => {}',
      onMessage() {},
      onRequest() {},
      onQuestion() {},
      ...more,
    },
  )

test('a browser that hangs while starting is killed and started again', async () => {
  const starts = join(home, 'starts')
  const program = join(home, 'browser')
  const hangs = `echo $$ >> "${starts}"\n[ $(wc -l < "${starts}") = 1 ] && exec sleep 600`
  await writeFile(program, `#!/bin/sh\n${hangs}\nexec "${findBrowser()}" "$@"`)
  await chmod(program, 0o755)
  const window = await openWindow(program)
  const closed = once(window, 'closed')
  window.destroy()
  await closed
  const [first] = (await readFile(starts, 'utf8')).split('\n')
  expect(() => process.kill(Number(first), 0)).toThrow('ESRCH')
})

test('the lock of a killed browser does not block the next one, even if the machine has a new name', async () => {
  await mkdir(join(home, 'profile'))
  await symlink('elsewhere-30724', join(home, 'profile/SingletonLock'))
  const window = await openWindow()
  const closed = once(window, 'closed')
  window.destroy()
  await closed
})

test('a page that hangs while loading counts as crashed', async () => {
  await writeFile(join(home, 'index.html'), '<script>for (;;);</script>')
  const window = await openWindow()
  const crashed = once(window, 'crashed')
  void window.load(START_ADDRESS)
  await crashed
  const closed = once(window, 'closed')
  window.destroy()
  await closed
})

test('a page that the system gave to this browser is passed on once', async () => {
  const address = 'http://127.0.0.1:9/account'
  const handed: string[] = []
  const first = Promise.withResolvers<void>()
  const handOn = (address: string) => {
    handed.push(address)
    first.resolve()
  }
  const window = await openWindow(undefined, { debugPort: '0', handOn })
  await fetch(`${await window.debugAddress()}/json/new?${address}`, { method: 'PUT' })
  await first.promise
  const closed = once(window, 'closed')
  window.destroy()
  await closed
  expect(handed).toEqual([address])
})

test.each([
  {
    which: 'keys that hide, minimise and enlarge its window on a Mac',
    system: 'MacIntel',
    keys: { H: 'metaKey', '˙': 'metaKey altKey', M: 'metaKey', F: 'metaKey ctrlKey', N: 'metaKey', T: 'metaKey' },
    received: ['H', '˙', 'M', 'F'],
  },
  {
    which: 'keys that edit text on a Russian keyboard',
    system: 'Win32',
    keys: { с: 'ctrlKey', м: 'ctrlKey', М: 'ctrlKey shiftKey', С: 'ctrlKey shiftKey', е: 'ctrlKey', 1: 'ctrlKey' },
    received: ['с', 'м', 'М'],
  },
])('the browser receives the $which, but no others', async ({ system, keys, received }) => {
  // The letters on the keys. The 1 of the number pad has the code of "a".
  const letters = { '˙': 'H', с: 'C', С: 'C', м: 'V', М: 'V', е: 'T', 1: 'a' }
  await writeFile(
    join(home, 'index.html'),
    `<meta charset="utf-8"><script>
      Object.defineProperty(navigator, 'platform', { value: '${system}' })
      const pass = ([key, held]) => {
        const modifiers = Object.fromEntries(held.split(' ').map(name => [name, true]))
        const keyCode = (${JSON.stringify(letters)}[key] ?? key).charCodeAt(0)
        return document.dispatchEvent(
          new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true, ...modifiers }),
        )
      }
      tell(Object.entries(${JSON.stringify(keys)}).filter(pass).map(([key]) => key))
    </script>`,
  )
  const heard = Promise.withResolvers<unknown>()
  const window = await openWindow(undefined, {
    bridge: async () => '(link => { globalThis.tell = keys => link.send("keys", keys) })',
    onMessage: (channel, [keys]) => channel === 'keys' && heard.resolve(keys),
  })
  void window.load(START_ADDRESS)
  expect(await heard.promise).toEqual(received)
  const closed = once(window, 'closed')
  window.destroy()
  await closed
})
