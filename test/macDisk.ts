// Loaded before a program (`node --import`), this makes the disk one of a Mac: it keeps "ü" as "u" and dots, lists it so,
// and finds it by either. Folders called "refused" may not be read, as after "Don't Allow". Programs that are no Node still
// see the disk as it is.
import fs from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'

const paths: Record<string, number> = { copyFile: 2, link: 2, linkSync: 2, rename: 2 }
for (const name of 'access chmod lstat mkdir open opendir readdir readFile realpath rm stat statSync unlinkSync utimes writeFile'.split(
  ' ',
))
  paths[name] = 1

const asOnDisk = (value: unknown) => (typeof value === 'string' ? value.normalize('NFD') : value)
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
