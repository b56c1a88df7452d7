import { execFile } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'

/** By then, the browser has read the page. */
const READ_WITHIN_MS = 60_000

const secretsIn = (address: string) =>
  URL.canParse(address) ? [...new URL(address).searchParams.keys()].filter(name => /token/i.test(name)) : []

/**
 * Whether an address contains a token that must be hidden. Except on Windows, every user of the machine can see the
 * arguments of programs, and the token signs in whoever uses it first. So the address goes into a page that only this
 * user can read, and which redirects to it.
 */
export const mustHideAddress = (address: string, platform = process.platform): boolean =>
  platform !== 'win32' && secretsIn(address).length > 0

export async function writeLeadingPage(address: string, folder: string): Promise<string> {
  const file = path.join(folder, `Orvelle Tessary ${randomUUID().slice(0, 8)}.html`)
  const target = new URL(address).href.replaceAll('&', '&amp;').replaceAll('"', '&quot;')
  const page = `<!doctype html><meta name="referrer" content="no-referrer"><meta http-equiv="refresh" content="0; url=${target}">`
  await writeFile(file, page, { mode: 0o600, flag: 'wx' })
  const remove = () => rmSync(file, { force: true })
  process.once('exit', remove)
  setTimeout(() => {
    process.off('exit', remove)
    remove()
  }, READ_WITHIN_MS).unref()
  return file
}

/** Removes the token, for when no page can be written. The photographer then signs in by hand. */
export function withoutSecrets(address: string): string {
  const url = new URL(address)
  for (const name of secretsIn(address)) url.searchParams.delete(name)
  return url.href
}

/** Returns the downloads folder, one of the few that sandboxed browsers on Linux can read. */
export async function downloadFolder(usual: string): Promise<string> {
  const found = await promisify(execFile)('xdg-user-dir', ['DOWNLOAD']).catch(() => ({ stdout: '' }))
  return found.stdout.trim() || usual
}
