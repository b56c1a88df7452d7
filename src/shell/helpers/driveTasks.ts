import { constants } from 'node:fs'
import path from 'node:path'
import { copy, isCopy } from '../../../platform/copies.ts'
import { access, lstat, readdir, readEntries, rm, stat } from '../../../platform/disk.ts'
import { isSideFile } from '../../../platform/engine/contract.ts'
import { isOneShot } from '../../../platform/engine/pictures/read/captureTimes.ts'
import { expectPhotograph } from '../../../platform/engine/prints/notes.ts'
import { diskOf, isAtBoth, listDestination, move, onceFree } from '../../../platform/files.ts'

/** Operations on the photographer's drives. Call them with `onDrive`. */
export const driveTasks = {
  copy: async (origin: string, destination: string, disk?: number, stamp?: string) => {
    await expectPhotograph(origin, stamp)
    await copy(origin, destination, disk)
  },
  move: async (origin: string, destination: string, disk?: number, stamp?: string) => {
    await expectPhotograph(origin, stamp)
    if (await isAtBoth(origin, destination)) await onceFree(() => rm(origin))
    else await move(origin, destination, disk)
  },
  diskOf,
  isAtBoth,
  isCopy,
  isOneShot,
  listDestination,
  list: (folder: string) => readdir(folder),
  /** Follows links to folders, because photographers keep their pictures on other drives. */
  isDirectory: async (place: string) => (await stat(place)).isDirectory(),
  /** Returns the paths that are existing files. */
  filesAmong: async (places: string[]) => {
    const kinds = await Promise.all(places.map(place => stat(place).catch(() => undefined)))
    return places.filter((_, at) => kinds[at] && !kinds[at].isDirectory())
  },
  modifiedTime: async (place: string) => (await lstat(place)).mtime,
  isReadable: (place: string) =>
    access(place, constants.R_OK).then(
      () => true,
      () => false,
    ),
  sumSizes: async (files: string[]) => {
    const sizes = await Promise.all(files.map(async file => (await stat(file)).size))
    return sizes.reduce((sum, size) => sum + size, 0)
  },
  /** Deletes a side file if it is identical to the other one. A file that was changed meanwhile stays. */
  removeSideFile: async (place: string, other: string) => {
    if (await isCopy(place, other)) await onceFree(() => rm(place, { force: true })).catch(() => {})
  },
  /** Deletes side files at any depth, but not in linked folders, which belong to something else. */
  deleteSidecars: async (folder: string): Promise<number> => {
    const deleted = (await readEntries(folder)).map(async entry => {
      const place = path.join(folder, entry.name)
      if (entry.isDirectory()) return driveTasks.deleteSidecars(place)
      if (!isSideFile(path.extname(entry.name).slice(1))) return 0
      await rm(place, { force: true })
      return 1
    })
    return (await Promise.all(deleted)).reduce((sum, count) => sum + count, 0)
  },
}
export type DriveTasks = typeof driveTasks
