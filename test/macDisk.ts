// When loaded before a program (`node --import`), this makes the disk behave like a Mac's. It stores "ü" as "u" and two
// dots, lists it that way, and finds it in either form and any letter case. Folders called "refused" cannot be read, as
// after "Don't Allow". Programs other than Node still see the disk as it is.
import fs from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { basename, dirname, join } from 'node:path'

const paths: Record<string, number> = { copyFile: 2, link: 2, linkSync: 2, rename: 2 }
for (const name of 'access chmod lstat mkdir open opendir readdir readFile realpath rm stat statSync unlinkSync utimes writeFile'.split(
  ' ',
))
  paths[name] = 1

const { readdirSync } = fs
function asOnDisk(value: unknown) {
  if (typeof value !== 'string') return value
  const place = value.normalize('NFD')
  const [folder, name] = [dirname(place), basename(place).toLowerCase()]
  try {
    const names = readdirSync(folder)
    const own = names.includes(basename(place)) ? undefined : names.find(other => other.toLowerCase() === name)
    return own ? join(folder, own) : place
  } catch {
    return place
  }
}
for (const [name, count] of Object.entries(paths)) {
  const owner = (name.endsWith('Sync') ? fs : fs.promises) as unknown as Record<string, (...args: unknown[]) => unknown>
  const call = owner[name]!
  owner[name] = (...args) => call.apply(owner, [...args.slice(0, count).map(asOnDisk), ...args.slice(count)])
}
const { readdir } = fs.promises as unknown as { readdir: (...args: unknown[]) => Promise<unknown> }
const refusing = async (...args: unknown[]) => {
  if (!/\/refused\/?$/.test(String(args[0]))) return await readdir(...args)
  throw Object.assign(new Error('EPERM: operation not permitted, scandir'), { code: 'EPERM' })
}
Object.assign(fs.promises, { readdir: refusing })
syncBuiltinESMExports()
