import { mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runInNewContext } from 'node:vm'
import { describe, expect, test, vi } from 'vitest'
import { askForFiles, messageCommand, openDialogCommand, quoteForPowerShell } from './dialogs.ts'
import { mustHideAddress, withoutSecrets, writeLeadingPage } from './hiddenAddress.ts'
import { firstLanguage, linuxLanguage } from './language.ts'
import { openCommand, openInOwnBrowserCommand, openOnMacCommand, openPageCommand, revealCommand } from './programs.ts'
import { desktopEntry, macLinksScript, quoteForAppleScript } from './scheme.ts'

test.each([
  ['https://orvelle.example/?a=b&c', ['xdg-open', 'https://orvelle.example/?a=b&c']],
  ['mailto:support@orvelle.example', ['xdg-open', 'mailto:support@orvelle.example']],
  ['file:///etc/passwd', null],
  ['javascript:alert(1)', null],
  ['/usr/bin/xterm', null],
  ['ms-settings:display', null],
])('%s from the page opens %j', (address, command) => expect(openCommand(address, 'linux')).toEqual(command))

test("an address that macOS gave to our browser opens in the user's own browser, and other addresses do not", () => {
  const open = (address: string) =>
    openInOwnBrowserCommand(address, '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome', 'darwin')
  const own = ['open', '-n', '-a', '/Applications/Google Chrome.app', '--args']
  expect(open('https://orvelle.example/?a=b')).toEqual([...own, 'https://orvelle.example/?a=b'])
  expect(open('file:///dropped.jpg')).toBe(null)
})

test.each([
  ['https://orvelle.example/', '/Applications/Google Chrome.app', ['open', '-n']],
  ['https://orvelle.example/', '/Applications/Safari.app', ['open', 'https://orvelle.example/']],
  ['https://orvelle.example/', '', ['open', 'https://orvelle.example/']],
  ['mailto:support@orvelle.example', '/Applications/Google Chrome.app', ['open', 'mailto:support@orvelle.example']],
])('on a Mac, %s opens in the usual browser, %j, and never in our window', (address, usual, begin) => {
  const ours = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'
  expect(openOnMacCommand(address, ours, usual)?.slice(0, 2)).toEqual(begin)
})

test.each([
  ['https://orvelle.example/?accountID=1&tessary_token=secret', 'linux', true],
  ['https://orvelle.example/?accountID=1&tessary_token=secret', 'win32', false],
  ['https://orvelle.example/?accountID=1', 'linux', false],
  ['mailto:support@orvelle.example', 'linux', false],
] as const)('%s on %s keeps its secret out of the list of processes: %s', (address, platform, isHidden) =>
  expect(mustHideAddress(address, platform)).toBe(isHidden),
)

test.skipIf(process.platform === 'win32')(
  'a token reaches the browser in a page that only its user can read',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'leading-'))
    const address = 'https://orvelle.example/?accountID=1&tessary_token=secret'
    const file = await writeLeadingPage(address, folder)
    expect((await stat(file)).mode & 0o777).toBe(0o600)
    expect(await readFile(file, 'utf8')).toContain('url=https://orvelle.example/?accountID=1&amp;tessary_token=secret"')
    const [chrome, safari] = ['/Applications/Google Chrome.app', '/Applications/Safari.app']
    const open = (usual: string) =>
      openPageCommand('/a b.html', `${chrome}/Contents/MacOS/Google Chrome`, usual, 'darwin')
    expect(open(chrome)).toEqual(['open', '-n', '-a', chrome, '--args', 'file:///a%20b.html'])
    expect(open(safari)).toEqual(['open', '-a', safari, '/a b.html'])
    expect(withoutSecrets(address)).toBe('https://orvelle.example/?accountID=1')
    await rm(folder, { recursive: true })
  },
)

test('no name in the script that receives links on macOS is a word of AppleScript', () => {
  const script = macLinksScript(['/opt/my node', '/a"b/main.ts'])
  const names = script.matchAll(/^ *(?:on open(?: location)?|repeat with) (\w+)/gm)
  for (const [, name] of names) expect(name).toMatch(/^the[A-Z]/)
  expect(script).toContain('do shell script quoted form of "/opt/my node" & " " & quoted form of "/a\\"b/main.ts" &')
})

describe.each(['darwin', 'win32', 'linux'] as const)('on %s', platform => {
  const nasty = `it's "$(x)" ; & %PATH% \u2019 [a]`

  test('a name from outside stays a single value of a command', () => {
    const commands = [
      openDialogCommand({ title: nasty, properties: ['openDirectory'] }, platform),
      messageCommand({ message: nasty, buttons: ['OK'] }, platform),
    ]
    const plain = (text: string) =>
      platform === 'win32' ? quoteForPowerShell(text) : platform === 'darwin' ? JSON.stringify(text) : text
    for (const command of commands) {
      const holders = command.filter(part => part.includes(plain(nasty)))
      expect(holders).toHaveLength(1)
      expect(command.slice(0, command.indexOf(holders[0]!)).join(' ')).not.toContain('$(x)')
    }
  })

  test('a dialog says what it is for', () => {
    const asked = (options: object) => openDialogCommand({ properties: ['openDirectory'], ...options }, platform).join()
    expect(asked({ buttonLabel: 'Move' })).toContain('Move')
    expect(asked({ buttonLabel: 'Move', title: 'Where to?' })).not.toContain('Move')
  })

  test('a photograph is shown in the file manager', () => {
    const file = platform === 'win32' ? 'C:\\a b\\1.jpg' : "/a b/it's 1.jpg"
    expect(revealCommand(file, platform).some(part => /a( |%20)b.*1\.jpg/.test(part))).toBe(true)
  })
})

test.each([
  ['the initial folder no longer exists', [-43], '/Volumes/Card'],
  ['the user cancels', [-128], ''],
  ['it still fails', [-43, -1712], undefined],
])('the folder dialog on a Mac when %s', (_, failures, answer) => {
  const left = [...failures]
  const app = {
    activate() {},
    chooseFolder() {
      if (!left.length) return '/Volumes/Card'
      throw Object.assign(new Error(), { errorNumber: left.shift() })
    },
  }
  const command = openDialogCommand({ defaultPath: '/gone', properties: ['openDirectory'] }, 'darwin')
  const ask = () =>
    runInNewContext(`(${command.at(-2)})`, { Application: { currentApplication: () => app }, Path: String })([
      command.at(-1),
    ])
  if (answer === undefined) expect(ask).toThrow()
  else expect(ask()).toBe(answer)
})

test('a path cannot add arguments to the file manager of Windows', () => {
  expect(revealCommand('C:\\a" /root,"D:', 'win32')).toEqual(['explorer', '/select,"C:\\a /root,D:"'])
})

test('quotes of any kind are doubled for PowerShell, and escaped for AppleScript', () => {
  expect(quoteForPowerShell("a\u2019b'c")).toBe("'a\u2019\u2019b''c'")
  expect(quoteForAppleScript('a"b\\c')).toBe('"a\\"b\\\\c"')
})

test('the system starts the program with the link as its last argument', () => {
  const entry = desktopEntry('orvelletessary', ['/opt/my node', '/a$b/main.ts'])
  expect(entry).toContain('Exec="/opt/my node" "/a\\\\$b/main.ts" %u\n')
  expect(entry).toContain('MimeType=x-scheme-handler/orvelletessary;\n')
})

test.each([
  ['(\n    "de-AT",\n    "en-GB"\n)\n', 'de-AT'],
  ['(\n    es\n)\n', 'es'],
])('the first language of %j is %s', (list, first) => expect(firstLanguage(list)).toBe(first))

test.each([
  [{ LANG: 'de_AT.UTF-8', LC_ALL: '' }, 'de-AT'],
  [{ LANG: 'de_DE.UTF-8', LC_ALL: 'es_ES@euro' }, 'es-ES'],
  [{ LANG: 'C.UTF-8' }, 'en-US'],
])('%j is the language %s', (variables, language) => expect(linuxLanguage(variables)).toBe(language))

test.runIf(process.platform === 'linux')('folders with umlauts can be chosen in any system language', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'zenity-'))
  await writeFile(join(folder, 'zenity'), '#!/bin/sh\nlocale charmap', { mode: 0o755 })
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
  vi.stubEnv('LC_ALL', 'xx_XX.UTF-8') // not installed
  expect(await askForFiles({ title: 'Wähle' })).toEqual({ canceled: false, filePaths: ['UTF-8'] })
  vi.unstubAllEnvs()
  await rm(folder, { recursive: true })
})
