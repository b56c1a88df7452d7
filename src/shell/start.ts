// Starts the application: the newest version that is installed here. What the system knows of the application, such as
// its links, leads to this file, which stays where it is when updates come.
import { spawn } from 'node:child_process'
import { renameSync, rmSync } from 'node:fs'
import { enableCompileCache } from 'node:module'
import os from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { beginStart, findNewerVersion, refusedName } from './versions.ts'

// Every user of the machine can read how a program was started, and a link may sign somebody in.
process.title = 'Orvelle Tessary'

// Half of the time until the window opens would go into reading the program's own sources. The engine gains as much. They
// are kept in the user's own folder: in the one for temporary files others could put code of theirs.
const caches = { darwin: 'Library/Caches', win32: 'AppData/Local' }[process.platform as 'darwin'] ?? '.cache'
process.env.NODE_COMPILE_CACHE ||= path.join(os.homedir(), caches, 'orvelle-tessary')
enableCompileCache(process.env.NODE_COMPILE_CACHE)

const newer = findNewerVersion()
if (!newer) await import('./main.ts')
else if (!beginStart(newer)) goBack(newer, 'It has ended at each start')
else await import(pathToFileURL(path.join(newer, 'src/shell/main.ts')).href).catch(error => goBack(newer, error))

/** The version before still works, so a broken update costs no more than a moment. */
function goBack(update: string, error: unknown): void {
  console.error(`The update in ${update} does not start`, error)
  const refused = path.join(path.dirname(update), refusedName(path.basename(update)))
  rmSync(refused, { recursive: true, force: true })
  renameSync(update, refused)
  spawn(process.execPath, process.argv.slice(1), { detached: true, stdio: 'ignore' }).unref()
  process.exit(1)
}
