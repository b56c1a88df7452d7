import { basename, dirname, join } from 'node:path'
import { isCopy as isCopyOf } from '../../../copies.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { type Lying, lyingIn, onDisk, plain } from './onDisk.ts'

/** Where an image can go, without its extension, and what lies beside it now. */
export interface Place extends Lying {
  to: string
  /** It is there already, or a copy of it: then nothing needs to be done. */
  isThere: boolean
}

/** The wanted places, or those with _1, _2 … where another image has the name. Copying again finds the copies of before. */
export async function findPlaces(given: {
  images: { from: string; to: string; others?: string[] }[]
  isCopy: boolean
}): Promise<Place[]> {
  const lying = onDisk()
  const taken = new Map<string, Set<string>>()
  const places: Place[] = []
  for (const { from, to, others } of given.images) {
    const folder = dirname(to)
    if (!taken.has(folder)) taken.set(folder, new Set(Array.from((await lyingIn(folder)).keys(), plain)))
    const names = taken.get(folder)!
    const files = await lying(from, others)
    const photographs = files.types.filter(isPhotograph)
    const isSame = async (place: string) => {
      if (place === from) return true
      if (!given.isCopy || !photographs.length) return false
      const copies = photographs.map(type => isCopyOf(`${from}.${type}`, `${place}.${type}`).catch(() => false))
      return (await Promise.all(copies)).every(Boolean)
    }
    let name = basename(to)
    let isThere = false
    for (let number = 1; names.has(plain(name)); number++) {
      isThere = await isSame(join(folder, name))
      if (isThere) break
      name = `${basename(to)}_${number}`
    }
    names.add(plain(name))
    places.push({ ...files, to: join(folder, name), isThere })
  }
  return places
}
