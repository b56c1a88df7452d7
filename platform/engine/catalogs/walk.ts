import { readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** How long a portion of the search takes. After each one, the caller decides whether to continue. */
const PORTION_MS = 200

/** Folders of the system and of programs, and the files that belong to catalogs. */
const LEFT_OUT = /^(\..*|\$.*|node_modules|Windows|Program Files.*|System|.*\.(lrdata|app|photoslibrary|lrlibrary))$/i
/** Time Machine stores the whole disk here hundreds of times, with all its catalogs. */
const BACKUPS = /^(Backups\.backupdb|\d{4}-\d\d-\d\d-\d{6}\.(previous|backup|interrupted|inprogress))$/
const OF_THE_SYSTEM = new Set(['/proc', '/sys', '/dev', '/run', '/boot', '/usr', '/snap'])

interface Walk {
  /** The folders that are still to be searched, from last to first. */
  folders: string[]
  /** Other drives, which are searched separately. */
  others: string[]
}

/** Searches some of these folders for catalogs. Returns the catalogs and the remaining folders. */
export async function searchFolders({ folders, others }: Walk): Promise<{ folders: string[]; catalogs: string[] }> {
  const until = performance.now() + PORTION_MS
  const left = [...folders]
  const catalogs: string[] = []
  while (left.length && performance.now() < until) {
    const folder = left.pop()!
    for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
      const path = join(folder, entry.name)
      if (entry.isFile() && /\.lrcat$/i.test(entry.name)) catalogs.push(path)
      const isLeftOut = LEFT_OUT.test(entry.name) || BACKUPS.test(entry.name) || OF_THE_SYSTEM.has(path)
      if (entry.isDirectory() && !isLeftOut && !others.includes(path)) left.push(path)
    }
  }
  return { folders: left, catalogs }
}
