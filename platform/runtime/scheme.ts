import { execFile } from 'node:child_process'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { findBrowser, windowClass } from './browser.ts'
import { type Command, recordProgram } from './programs.ts'

/** The window's title. Desktops find the window's icon by it. */
export const TITLE = 'Orvelle Tessary'

const run = promisify(execFile)
const ICON = fileURLToPath(new URL('../../src/ui/pictures/mark.svg', import.meta.url))

/** Registers this program with the system for addresses of the scheme. */
export async function registerScheme(scheme: string, command: Command): Promise<void> {
  if (recordProgram(['register-scheme', scheme, ...command])) return
  if (process.platform === 'win32') {
    const key = `HKCU\\Software\\Classes\\${scheme}`
    const line = [...command.map(part => `"${part}"`), '"%1"'].join(' ')
    const add = (...entry: string[]) => run('reg', ['add', ...entry, '/f'], { windowsHide: true })
    await add(key, '/ve', '/d', `URL:${scheme}`)
    await add(key, '/v', 'URL Protocol', '/d', '')
    await add(`${key}\\shell\\open\\command`, '/ve', '/d', line)
  } else if (process.platform === 'darwin') {
    await registerMacApplet(scheme, command)
  } else {
    const folder = path.join(process.env.XDG_DATA_HOME || path.join(os.homedir(), '.local/share'), 'applications')
    const name = `${scheme}-links.desktop`
    await mkdir(folder, { recursive: true })
    const program = await withoutSpaces(command, path.join(folder, `${scheme}-links.sh`))
    const entry = desktopEntry(scheme, program)
    await writeFile(path.join(folder, name), entry)
    // Desktops take the name and icon of the window from the entry that is called like its class.
    const ofWindow = `${windowClass(findBrowser() ?? '', TITLE)}.desktop`
    await writeFile(
      path.join(folder, ofWindow),
      entry.replace(/^MimeType=.*/m, () => `Icon=${ICON}`),
    )
    await listEntry(folder, `x-scheme-handler/${scheme}=${name};`)
    await run('xdg-mime', ['default', name, `x-scheme-handler/${scheme}`])
  }
}

/**
 * Adds the entry to the list that the desktop uses when browsers open links. The programs that rebuild the list, where
 * they are installed, find the entry by themselves.
 */
async function listEntry(folder: string, line: string): Promise<void> {
  const list = path.join(folder, 'mimeinfo.cache')
  const lines = (await readFile(list, 'utf8').catch(() => '[MIME Cache]\n')).split('\n')
  if (lines.includes(line)) return
  lines.splice(lines.indexOf('[MIME Cache]') + 1, 0, line)
  await writeFile(`${list}.new`, lines.join('\n'))
  await rename(`${list}.new`, list)
}

/** Some desktops split an entry's command at spaces and treat quotes as part of a name. */
const PLAIN = /^[\w./:@+=,-]+$/

async function withoutSpaces(command: Command, script: string): Promise<Command> {
  if (command.every(part => PLAIN.test(part)) || !PLAIN.test(script)) return command
  const quoted = command.map(part => `'${part.replaceAll("'", "'\\''")}'`).join(' ')
  await writeFile(script, `#!/bin/sh\nexec ${quoted} "$@"\n`, { mode: 0o755 })
  return [script]
}

export function desktopEntry(scheme: string, command: Command): string {
  const quote = (part: string) => `"${part.replace(/[\\"`$]/g, '\\$&').replaceAll('%', '%%')}"`
  const exec = command.map(part => (PLAIN.test(part) ? part : quote(part))).join(' ')
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${TITLE}`,
    'NoDisplay=true',
    `Exec=${exec.replaceAll('\\', '\\\\')} %u`,
    `MimeType=x-scheme-handler/${scheme};`,
    '',
  ].join('\n')
}

/** Creates a small application bundle that starts this program. macOS passes addresses and files only to bundles. */
async function registerMacApplet(scheme: string, command: Command): Promise<void> {
  const applet = path.join(os.homedir(), 'Applications', 'Orvelle Tessary Links.app')
  const script = macLinksScript(command)
  const kept = path.join(applet, 'Contents', 'Resources', 'source.applescript')
  // The user's permissions for the bundle are lost whenever its content changes.
  if ((await readFile(kept, 'utf8').catch(() => '')) === script) return
  await rm(applet, { recursive: true, force: true })
  await mkdir(path.dirname(applet), { recursive: true })
  await run('osacompile', ['-o', applet, '-e', script])
  const plist = path.join(applet, 'Contents', 'Info.plist')
  const types = JSON.stringify([{ CFBundleURLName: scheme, CFBundleURLSchemes: [scheme] }])
  await run('plutil', ['-replace', 'CFBundleURLTypes', '-json', types, plist])
  await run('plutil', ['-replace', 'CFBundleIdentifier', '-string', `${scheme}.links`, plist])
  await writeFile(kept, script)
  await sign(applet).catch(() => {})
  await run(
    '/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister',
    ['-f', applet],
  )
}

/**
 * Signs the bundle again. With a broken signature, macOS may refuse it access to the protected folder of the program.
 */
async function sign(applet: string): Promise<void> {
  await run('xcode-select', ['-p']) // if this fails, signing would ask the user to install developer tools
  await run('codesign', ['--force', '--sign', '-', applet])
}

/** Returns the script of the bundle. None of its names may be a word of AppleScript, such as "items". */
export function macLinksScript(command: Command): string {
  const quoted = command.map(part => `quoted form of ${quoteForAppleScript(part)}`).join(' & " " & ')
  const start = (item: string) => `do shell script ${quoted} & " " & quoted form of ${item} & " >/dev/null 2>&1 &"`
  return [
    `on open location theAddress\n  ${start('theAddress')}\nend open location`,
    `on open theFiles\n  repeat with theFile in theFiles\n    ${start('(POSIX path of theFile)')}\n  end repeat\nend open`,
  ].join('\n')
}

export function quoteForAppleScript(value: string): string {
  return `"${value.replace(/[\\"]/g, '\\$&')}"`
}
