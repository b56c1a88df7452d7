import { execFile, spawn } from 'node:child_process'
import { appendFileSync } from 'node:fs'
import { basename } from 'node:path'
import { pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import { bytesOf } from '../disk.ts'
import type { Arrangement } from './types.ts'

export type Command = [program: string, ...args: string[]]

/**
 * Starts one of the user's programs. With TESSARY_RECORD, the command is written to that file instead, as one line of
 * JSON, so that tests see what would have been opened.
 */
export function startProgram([program, ...args]: Command, otherwise?: Command): void {
  if (recordProgram([program, ...args])) return
  // This program parses its own command line and accepts quotes only around the path.
  const windowsVerbatimArguments = program === 'explorer'
  const child = spawn(program, args, { detached: true, stdio: 'ignore', windowsVerbatimArguments })
  child.on('error', error => {
    process.emitWarning(`${program} could not be started: ${error.message}`)
    if (otherwise) startProgram(otherwise)
  })
  child.on('exit', code => code && otherwise && startProgram(otherwise))
  child.unref()
}

export function recordProgram([program, ...args]: Command): boolean {
  const file = process.env.TESSARY_RECORD
  if (file) appendFileSync(file, `${JSON.stringify({ program, args })}\n`)
  return Boolean(file)
}

/**
 * Returns the command that opens an address. Allows only web and mail addresses, because others could start a program
 * of the system.
 */
export function openCommand(address: string, platform = process.platform): Command | null {
  if (!URL.canParse(address)) return null
  const { protocol, href } = new URL(address)
  if (!['http:', 'https:', 'mailto:'].includes(protocol)) return null
  if (platform === 'darwin') return ['open', href]
  if (platform === 'win32') return ['rundll32', 'url.dll,FileProtocolHandler', href]
  return ['xdg-open', href]
}

/**
 * Returns the command that opens an address in the user's own browser, if macOS has given it to ours. macOS passes
 * addresses to any running process of the same program. A new process without our profile is the user's own.
 */
export function openInOwnBrowserCommand(address: string, browser: string, platform = process.platform): Command | null {
  const [, href] = openCommand(address, platform) ?? []
  if (platform !== 'darwin' || !href?.startsWith('http')) return null
  return ['open', '-n', '-a', bundleOf(browser), '--args', href]
}
const bundleOf = (program: string) => program.replace(/\/Contents\/MacOS\/[^/]+$/, '')

/**
 * Returns the command that opens an address on a Mac. It goes directly to the right browser, because some addresses can
 * be used only once. `usual` is the browser that macOS would choose.
 */
export function openOnMacCommand(address: string, browser: string, usual: string): Command | null {
  return (
    (isOurs(browser, usual) && openInOwnBrowserCommand(address, browser, 'darwin')) || openCommand(address, 'darwin')
  )
}
const isOurs = (browser: string, usual: string) => basename(usual) === basename(bundleOf(browser))

/**
 * Returns the command that opens a page of ours in a browser. On a Mac, the default program for pages may be an editor.
 */
export function openPageCommand(file: string, browser: string, usual: string, platform = process.platform): Command {
  if (platform !== 'darwin') return ['xdg-open', file]
  if (isOurs(browser, usual)) return ['open', '-n', '-a', bundleOf(browser), '--args', pathToFileURL(file).href]
  return usual ? ['open', '-a', usual, file] : ['open', file]
}

export async function usualBrowserOfMac(): Promise<string> {
  const ask = `ObjC.import('AppKit')
    $.NSWorkspace.sharedWorkspace.URLForApplicationToOpenURL($.NSURL.URLWithString('https://localhost')).path.js`
  const answer = promisify(execFile)('osascript', ['-l', 'JavaScript', '-e', ask])
  return (await answer.catch(() => ({ stdout: '' }))).stdout.trim()
}

/** `window` is the id of the process that the system lists as the program. */
export function arrangeCommand(how: Arrangement, window: number): Command {
  const scripts = {
    hide: `set visible of (every process whose unix id is ${window}) to false`,
    'hide others': `set visible of (every process whose visible is true and unix id is not ${window}) to false`,
    'show all': 'set visible of (every process whose background only is false) to true',
    'to front': `set frontmost of (every process whose unix id is ${window}) to true`,
  }
  return ['osascript', '-e', `tell application "System Events" to ${scripts[how]}`]
}

export function revealCommand(file: string, platform = process.platform): Command {
  if (platform === 'darwin') return ['open', '-R', file]
  // File names on Windows contain no quotes. One in the path could only add further arguments.
  if (platform === 'win32') return ['explorer', `/select,"${file.replaceAll('"', '')}"`]
  const bus = '--session --dest org.freedesktop.FileManager1 --object-path /org/freedesktop/FileManager1'.split(' ')
  const bytes = Buffer.from(bytesOf(file)).toString('latin1')
  const address = `file://${bytes.replace(/[^\w./-]/g, sign => `%${Buffer.from(sign, 'latin1').toString('hex')}`)}`
  return ['gdbus', 'call', ...bus, '--method', 'org.freedesktop.FileManager1.ShowItems', `['${address}']`, '']
}
