import { randomUUID } from 'node:crypto'
import { basename, dirname, join, sep } from 'node:path'
import { open, rm, statSync } from '../../../disk.ts'

/**
 * Letters that some drives cannot hold in names. An invalid byte counts as one letter, with the sign that identifies
 * it.
 */
const DOUBTFUL = /\uFFFD[\u{E0100}-\u{E017F}]|[^\w .()+/-]/gu

/**
 * Converts paths to what the drive of a folder can hold. FAT and exFAT allow no ":" and no "?", and others only the
 * letters of some languages. Each doubtful letter is tried once with a hidden file.
 */
export function namesForDrive(folder: string): (path: string) => Promise<string> {
  const known = new Map<string, Promise<boolean>>()
  const canHold = (letter: string) => known.get(letter) ?? known.set(letter, tryName(folder, letter)).get(letter)!
  return async path => {
    let held = path
    for (const letter of new Set(path.match(DOUBTFUL)))
      if (letter !== sep && !(await canHold(letter))) held = held.replaceAll(letter, '-')
    return held
  }
}

async function tryName(folder: string, letter: string): Promise<boolean> {
  const file = join(folder, `.${letter}-${process.pid}-${randomUUID()}.part`)
  try {
    await (await open(file, 'wx')).close()
    await rm(file)
    return true
  } catch {
    return false
  }
}

const LONGEST = 255
/** Linux counts bytes, other systems count letters. */
const lengthOf = (text: string) => (process.platform === 'linux' ? Buffer.byteLength(text) : text.length)

/** Returns a numbered path without extension. It is shortened if the disk would find it too long. */
export function numberedPath(path: string, number: number, types: string[]): string {
  const end = number ? `_${number}` : ''
  const room = LONGEST - end.length - Math.max(0, ...types.map(type => lengthOf(`.${type}`)))
  let name = basename(path)
  while (lengthOf(name) > room) name = name.replace(/.$/su, '')
  return join(dirname(path), name + end)
}

/**
 * Returns the file's size and times. It works synchronously, which takes a tenth of the time for the many files of a
 * card.
 */
export const statOf = (file: string) => {
  try {
    return statSync(file)
  } catch {
    return undefined
  }
}
