import { execFile } from 'node:child_process'
import { mkdir, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { promisify } from 'node:util'
import { type Command, recordProgram } from './programs.ts'

const run = promisify(execFile)

/** Lets the system start this program for addresses of the scheme. */
export async function registerScheme(scheme: string, command: Command): Promise<void> {
  if (recordProgram(['register-scheme', scheme, ...command])) return
  if (process.platform === 'win32') {
    const key = `HKCU\\Software\\Classes\\${scheme}`
    const line = [...command.map(part => `"${part}"`), '"%1"'].join(' ')
    await run('reg', ['add', key, '/ve', '/d', `URL:${scheme}`, '/f'])
    await run('reg', ['add', key, '/v', 'URL Protocol', '/d', '', '/f'])
    await run('reg', ['add', `${key}\\shell\\open\\command`, '/ve', '/d', line, '/f'])
  } else if (process.platform === 'darwin') {
    await registerMacApplet(scheme, command)
  } else {
    const folder = path.join(process.env.XDG_DATA_HOME || path.join(os.homedir(), '.local/share'), 'applications')
    const name = `${scheme}-links.desktop`
    await mkdir(folder, { recursive: true })
    const program = await withoutBlanks(command, path.join(folder, `${scheme}-links.sh`))
    await writeFile(path.join(folder, name), desktopEntry(scheme, program))
    await run('xdg-mime', ['default', name, `x-scheme-handler/${scheme}`])
  }
}

/** Some desktops split the line of an entry at blanks and take quotes for part of a name. */
const PLAIN = /^[\w./:@+=,-]+$/

async function withoutBlanks(command: Command, script: string): Promise<Command> {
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
    'Name=Orvelle Tessary',
    'NoDisplay=true',
    `Exec=${exec.replaceAll('\\', '\\\\')} %u`,
    `MimeType=x-scheme-handler/${scheme};`,
    '',
  ].join('\n')
}

/** macOS hands addresses and files only to an application bundle: a small one that starts us with them. */
async function registerMacApplet(scheme: string, command: Command): Promise<void> {
  const applet = path.join(os.homedir(), 'Applications', 'Orvelle Tessary Links.app')
  const quoted = command
    .map(quoteForAppleScript)
    .map(part => `quoted form of ${part}`)
    .join(' & " " & ')
  const start = (item: string) => `do shell script ${quoted} & " " & quoted form of ${item} & " >/dev/null 2>&1 &"`
  const script = [
    `on open location address\n  ${start('address')}\nend open location`,
    `on open items\n  repeat with one in items\n    ${start('(POSIX path of one)')}\n  end repeat\nend open`,
  ].join('\n')
  await mkdir(path.dirname(applet), { recursive: true })
  await run('osacompile', ['-o', applet, '-e', script])
  const plist = path.join(applet, 'Contents', 'Info.plist')
  const types = JSON.stringify([{ CFBundleURLName: scheme, CFBundleURLSchemes: [scheme] }])
  await run('plutil', ['-replace', 'CFBundleURLTypes', '-json', types, plist])
  await run(
    '/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister',
    ['-f', applet],
  )
}

export function quoteForAppleScript(value: string): string {
  return `"${value.replace(/[\\"]/g, '\\$&')}"`
}
