import { execFile } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'

/** By then the browser has read it. */
const READ_WITHIN_MS = 60_000

const secretsIn = (address: string) =>
  URL.canParse(address) ? [...new URL(address).searchParams.keys()].filter(name => /token/i.test(name)) : []

/**
 * Every user of the machine can read how a program was started, save on Windows, and a token in an address signs in whoever
 * comes first. So it stands in a page that only this user can read, and that leads on.
 */
export const isToHide = (address: string, platform = process.platform): boolean =>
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

/** Where no page can be written: there the photographer signs in by hand. */
export function withoutSecrets(address: string): string {
  const url = new URL(address)
  for (const name of secretsIn(address)) url.searchParams.delete(name)
  return url.href
}

/** Browsers that Linux keeps in a box of their own can read this folder, and few others. */
export async function downloadFolder(usual: string): Promise<string> {
  const found = await promisify(execFile)('xdg-user-dir', ['DOWNLOAD']).catch(() => ({ stdout: '' }))
  return found.stdout.trim() || usual
}
