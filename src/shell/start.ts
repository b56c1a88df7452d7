// Starts the newest version of the application that is installed here. The system's entries for the application, such
// as its links, point to this file, which stays in place when updates are installed.
import { spawn } from 'node:child_process'
import { renameSync, rmSync } from 'node:fs'
import { enableCompileCache } from 'node:module'
import os from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { beginStart, findNewerVersion, refusedName } from './versions.ts'

// Every user of the machine can see a program's arguments, and a link may contain a sign-in. The title hides them.
process.title = 'Orvelle Tessary'

// Compiled code is cached, because reading the sources would take half of the time until the window opens. The engine
// starts faster, too. The cache is in the user's own folder, because other users could plant code in the one for
// temporary files.
const caches = { darwin: 'Library/Caches', win32: 'AppData/Local' }[process.platform as 'darwin'] ?? '.cache'
process.env.NODE_COMPILE_CACHE ||= path.join(os.homedir(), caches, 'orvelle-tessary')
enableCompileCache(process.env.NODE_COMPILE_CACHE)

const newer = findNewerVersion()
if (!newer) await import('./main.ts')
else if (!beginStart(newer)) returnToPreviousVersion(newer, 'It has ended at each start')
else
  await import(pathToFileURL(path.join(newer, 'src/shell/main.ts')).href).catch(error =>
    returnToPreviousVersion(newer, error),
  )

/** Returns to the previous version, which still works, so that a broken update costs only a moment. */
function returnToPreviousVersion(update: string, error: unknown): void {
  console.error(`The update in ${update} does not start`, error)
  const refused = path.join(path.dirname(update), refusedName(path.basename(update)))
  rmSync(refused, { recursive: true, force: true })
  renameSync(update, refused)
  spawn(process.execPath, process.argv.slice(1), { detached: true, stdio: 'ignore' }).unref()
  process.exit(1)
}
