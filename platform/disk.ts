// Use these functions instead of `node:fs` for the photographer's files. Their names may contain bytes that are not
// valid text, left by old systems and archives on Linux.
import { isUtf8 } from 'node:buffer'
import * as now from 'node:fs'
import * as disk from 'node:fs/promises'
import { join } from 'node:path'

/** In texts, an invalid byte becomes this character followed by an invisible one that identifies the byte. */
const BYTE = /\uFFFD([\u{E0100}-\u{E017F}])/u
const FIRST = 0xe0100 - 0x80

/** Returns the path in the bytes that the disk uses. */
export function bytesOf(path: string): string | Buffer {
  return BYTE.test(path) ? Buffer.concat(convert(path, byte => Buffer.of(byte)).map(part => Buffer.from(part))) : path
}
/** Returns the path for code that accepts only text, with invalid bytes written as in addresses, such as "%E9". */
export function plainText(path: string): string {
  return convert(path, byte => `%${byte.toString(16).toUpperCase()}`).join('')
}
const convert = <Part>(path: string, byte: (value: number) => Part) =>
  path.split(BYTE).map((part, at) => (at % 2 ? byte(part.codePointAt(0)! - FIRST) : part))

function textOf(name: Buffer): string {
  let text = ''
  for (let at = 0, length: number | undefined; at < name.length; at += length ?? 1) {
    length = [1, 2, 3, 4].find(length => isUtf8(name.subarray(at, at + length)))
    text += length ? name.toString('utf8', at, at + length) : `\uFFFD${String.fromCodePoint(FIRST + name[at]!)}`
  }
  return text
}

/** Makes a file system function accept such paths as its first arguments. */
function forAll<Call>(call: Call, paths = 1): Call {
  const asOnDisk = (value: unknown, at: number) => (at < paths && typeof value === 'string' ? bytesOf(value) : value)
  return ((...args: unknown[]) => (call as (...args: unknown[]) => unknown)(...args.map(asOnDisk))) as Call
}

export const access = forAll(disk.access)
export const chmod = forAll(disk.chmod)
export const copyFile = forAll(disk.copyFile, 2)
export const link = forAll(disk.link, 2)
export const linkSync = forAll(now.linkSync, 2)
export const lstat = forAll(disk.lstat)
export const lstatSync = forAll(now.lstatSync)
export const mkdir = forAll(disk.mkdir)
export const open = forAll(disk.open)
export const opendir = forAll(disk.opendir)
export const readFile = forAll(disk.readFile)
export const rename = forAll(disk.rename, 2)
export const rm = forAll(disk.rm)
export const stat = forAll(disk.stat)
export const statSync = forAll(now.statSync)
export const symlink = forAll(disk.symlink, 2)
export const unlinkSync = forAll(now.unlinkSync)
export const utimes = forAll(disk.utimes)
export const writeFile = forAll(disk.writeFile)

export const readlink = async (path: string) => textOf(await disk.readlink(bytesOf(path), 'buffer'))
export async function realpath(path: string): Promise<string> {
  const real = await disk.realpath(bytesOf(path), 'buffer').then(textOf, error => {
    if (['ENOENT', 'ELOOP', 'EACCES'].includes(error.code)) throw error
    // Windows cannot resolve paths on some encrypted, cloud and network drives, although all else works there
    return path
  })
  return await inOneSpelling(real)
}

export async function readdir(folder: string): Promise<string[]> {
  const names = await disk.readdir(bytesOf(folder))
  const texts = names.some(isDamaged) ? (await disk.readdir(bytesOf(folder), 'buffer')).map(textOf) : names
  return texts.map(await spellingIn(folder, texts))
}
export async function readEntries(folder: string): Promise<now.Dirent[]> {
  let entries = await disk.readdir(bytesOf(folder), { withFileTypes: true })
  if (entries.some(({ name }) => isDamaged(name))) {
    const found = await disk.readdir(bytesOf(folder), { withFileTypes: true, encoding: 'buffer' })
    entries = found.map(entry => Object.assign(entry as unknown as now.Dirent, { name: textOf(entry.name) }))
  }
  const names = entries.map(({ name }) => name)
  const spell = await spellingIn(folder, names)
  return spell === asListed ? entries : entries.map(entry => Object.assign(entry, { name: spell(entry.name) }))
}
const isDamaged = (name: string) => name.includes('\uFFFD')

// ------------------------------------------------------------------------------------------ Unicode forms

/**
 * Returns how to write the names of a folder. Macs find "ü" in both of its Unicode forms, but list the one that the
 * disk or another program has chosen, often "u" and dots. Here, names use a single form, so that they can be compared.
 * On a disk that distinguishes the two, they stay as listed.
 */
async function spellingIn(folder: string, names: string[]): Promise<typeof composed> {
  const others = names.filter(name => composed(name) !== name)
  if (!others.length || new Set(names).intersection(new Set(others.map(composed))).size) return asListed
  for (const name of others) {
    if (await isThere(join(folder, composed(name)))) return composed
    if (await isThere(join(folder, name))) break // otherwise, it has just been deleted, which proves nothing
  }
  return asListed
}
const asListed = (name: string) => name

/** Does the same for a path from outside, because dialogs, drops and terminals use different forms. */
export async function inOneSpelling(path: string): Promise<string> {
  const other = composed(path)
  if (other === path) return path
  const [own, its] = await Promise.all([path, other].map(place => lstat(place).catch(() => undefined)))
  return own && own.ino === its?.ino && own.dev === its.dev ? other : path
}
const isThere = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  )

/** Mac disks store the characters outside this range in only one form, which is not the usual one. */
const PLAIN = /[^\u2000-\u2FFF\uF900-\uFAFF\u{2F800}-\u{2FAFF}]+/gu
export function composed(name: string): string {
  return name === name.normalize() ? name : name.replace(PLAIN, part => part.normalize())
}

// ------------------------------------------------------------------------------------------ upper and lower case

/**
 * Returns a function that gives equal keys for names that mean the same file in this folder. Windows and Macs accept
 * "dsc_1.xmp" for "DSC_1". On a disk that distinguishes case, or without such names, each name is its own key.
 */
export async function nameKeyIn(folder: string, names: string[]): Promise<(name: string) => string> {
  const firsts = new Map<string, string>()
  for (const name of names) {
    const first = name.split('.')[0]!
    const other = firsts.get(first.toLowerCase())
    if (other === undefined) firsts.set(first.toLowerCase(), first)
    else if (other !== first) {
      const respelled = other + name.slice(first.length)
      return !names.includes(respelled) && (await isThere(join(folder, respelled))) ? inLowerCase : asListed
    }
  }
  return asListed
}
const inLowerCase = (name: string) => name.toLowerCase()
