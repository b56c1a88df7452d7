import { readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** So long at a time: whoever asked then says whether the search may go on. */
const PORTION_MS = 200

/** Folders of the system, of programs, and of what the catalogs keep for themselves. */
const LEFT_OUT = /^(\..*|\$.*|node_modules|Windows|Program Files.*|System|.*\.(lrdata|app|photoslibrary|lrlibrary))$/i
/** Time Machine keeps the whole disk there hundreds of times, with all its catalogs. */
const BACKUPS = /^(Backups\.backupdb|\d{4}-\d\d-\d\d-\d{6}\.(previous|backup|interrupted|inprogress))$/
const OF_THE_SYSTEM = new Set(['/proc', '/sys', '/dev', '/run', '/boot', '/usr', '/snap'])

export interface Walk {
  /** To be looked into; the last one comes next. */
  folders: string[]
  /** Other drives, which are searched by themselves. */
  others: string[]
}

/** Looks for catalogs in some of these folders, one after another. Gives what is left to be looked into. */
export async function walkOn({ folders, others }: Walk): Promise<{ folders: string[]; catalogs: string[] }> {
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
