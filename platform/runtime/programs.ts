import { execFile, spawn } from 'node:child_process'
import { appendFileSync } from 'node:fs'
import { basename } from 'node:path'
import { pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import { bytesOf } from '../disk.ts'
import type { Arrangement } from './types.ts'

export type Command = [program: string, ...args: string[]]

/**
 * Starts a program of the user's. With TESSARY_RECORD it is written to that file instead, a JSON line for each, so
 * that tests see what would have been opened.
 */
export function startProgram([program, ...args]: Command, otherwise?: Command): void {
  if (recordProgram([program, ...args])) return
  // This one reads its command line itself, and knows quotes only around the path.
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

/** Anything but web and mail addresses could start a program of the system. */
export function openCommand(address: string, platform = process.platform): Command | null {
  if (!URL.canParse(address)) return null
  const { protocol, href } = new URL(address)
  if (!['http:', 'https:', 'mailto:'].includes(protocol)) return null
  if (platform === 'darwin') return ['open', href]
  if (platform === 'win32') return ['rundll32', 'url.dll,FileProtocolHandler', href]
  return ['xdg-open', href]
}

/**
 * macOS gives addresses to any running process of the user's browser, and where that is the same program, to the one that
 * shows our window. One that is started anew without our profile is the user's own.
 */
export function handOnCommand(address: string, browser: string, platform = process.platform): Command | null {
  const [, href] = openCommand(address, platform) ?? []
  if (platform !== 'darwin' || !href?.startsWith('http')) return null
  return ['open', '-n', '-a', bundleOf(browser), '--args', href]
}
const bundleOf = (program: string) => program.replace(/\/Contents\/MacOS\/[^/]+$/, '')

/** At once where it has to be, since some addresses are good only once. `usual`: the browser that macOS would take. */
export function openOnMacCommand(address: string, browser: string, usual: string): Command | null {
  return (isOurs(browser, usual) && handOnCommand(address, browser, 'darwin')) || openCommand(address, 'darwin')
}
const isOurs = (browser: string, usual: string) => basename(usual) === basename(bundleOf(browser))

/** Opens a page of ours; on a Mac, the usual program for pages may be an editor. */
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

/** `window`: the process that the system lists as the program. */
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
  // No file name there holds a quote: one in the path could only add further arguments.
  if (platform === 'win32') return ['explorer', `/select,"${file.replaceAll('"', '')}"`]
  const bus = '--session --dest org.freedesktop.FileManager1 --object-path /org/freedesktop/FileManager1'.split(' ')
  const bytes = Buffer.from(bytesOf(file)).toString('latin1')
  const address = `file://${bytes.replace(/[^\w./-]/g, sign => `%${Buffer.from(sign, 'latin1').toString('hex')}`)}`
  return ['gdbus', 'call', ...bus, '--method', 'org.freedesktop.FileManager1.ShowItems', `['${address}']`, '']
}
