import { randomUUID } from 'node:crypto'
import { basename, dirname, join, sep } from 'node:path'
import { open, rm, statSync } from '../../../disk.ts'

/** All but what every drive can hold in names; a byte that is no text is one with the sign that tells it. */
const DOUBTFUL = /\uFFFD[\u{E0100}-\u{E017F}]|[^\w .()+/-]/gu

/**
 * Gives paths as the drive of a folder can hold them: FAT and exFAT know no ":" and no "?", others only the letters of some
 * languages. Each doubtful letter is tried once, with a hidden file.
 */
export function namesOn(folder: string): (path: string) => Promise<string> {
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
/** Linux counts bytes, other systems letters. */
const lengthOf = (text: string) => (process.platform === 'linux' ? Buffer.byteLength(text) : text.length)

/** The path for the next photograph of one name, without extension: cut where a disk would find it too long. */
export function numbered(path: string, number: number, types: string[]): string {
  const end = number ? `_${number}` : ''
  const room = LONGEST - end.length - Math.max(0, ...types.map(type => lengthOf(`.${type}`)))
  let name = basename(path)
  while (lengthOf(name) > room) name = name.replace(/.$/su, '')
  return join(dirname(path), name + end)
}

/** Without a pause: for the many files of a card that takes a tenth of the time. */
export const lookAt = (file: string) => {
  try {
    return statSync(file)
  } catch {
    return undefined
  }
}
