import { basename, dirname, extname, join } from 'node:path'
import { readdir, stat } from '../../../disk.ts'
import { asPhotographs, groupFiles, isPhotograph } from '../../folders/photographs.ts'

/** The files of an image as they lie on the disk now: other programs add some, and their work stays with it. */
export interface Lying {
  /** Extensions, exactly as on disk. */
  types: string[]
  /** Those of side files that bear the whole name of a photograph: "NEF.xmp" of "A.NEF.xmp". */
  besides: string[]
}

/** What lies in a folder, by the names of images; of one that cannot be read nothing is known. */
export const lyingIn = async (folder: string) =>
  lyingAmong(await asPhotographs(folder, await readdir(folder).catch(() => [])))

export function lyingAmong(names: string[]): Map<string, Lying> {
  const shots = new Map<string, Lying>()
  const at = (name: string) => shots.get(name) ?? shots.set(name, { types: [], besides: [] }).get(name)!
  for (const { path, types } of groupFiles(names)) {
    const whole = extname(path)
    if (isPhotograph(whole.slice(1)) && !types.some(isPhotograph))
      at(path.slice(0, -whole.length)).besides.push(...types.map(type => `${whole.slice(1)}.${type}`))
    else at(path).types.push(...types)
  }
  return shots
}

/** What lies under the names of images, but for files of `others`. Each folder is read once. */
export function onDisk(): (path: string, others?: string[]) => Promise<Lying> {
  const folders = new Map<string, Promise<Map<string, Lying>>>()
  return async (path, others = []) => {
    const folder = dirname(path)
    if (!folders.has(folder)) folders.set(folder, lyingIn(folder))
    const { types, besides } = (await folders.get(folder)!).get(basename(path)) ?? { types: [], besides: [] }
    return {
      types: types.filter(type => !others.includes(type)),
      besides: besides.filter(type => !others.some(other => type.startsWith(`${other}.`))),
    }
  }
}

/**
 * A file that lies under one of the new names and stays there: with another extension too, it would belong to the
 * photograph from then on, as the side file of one that has gone does.
 */
export async function nameTaken(images: { from: string; to: string }[]): Promise<string | undefined> {
  const leaving = new Set(images.map(({ from }) => plain(from)))
  const wanted = new Set(images.map(({ to }) => plain(to)))
  for (const folder of new Set(images.map(({ to }) => dirname(to))))
    for (const name of (await lyingIn(folder)).keys()) {
      const path = join(folder, name)
      if (wanted.has(plain(path)) && !leaving.has(plain(path))) return path
    }
  return undefined
}

/** Many disks don't tell letter cases apart. */
export const plain = (path: string) => path.normalize().toLowerCase()

/** Another one can take its place under the same path. */
export const driveOf = (folder: string) =>
  stat(folder).then(
    ({ dev }) => dev,
    () => undefined,
  )
