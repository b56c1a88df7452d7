/*
 * Finds out whether the program runs from a bundle outside the Applications folders and, on macOS,
 * offers to copy it to /Applications and start the copy. The path check depends only on its two
 * arguments. The rest has a fixed order: ask, look for a running copy at the target, copy, open,
 * exit.
 */
import { execFile } from 'node:child_process'
import { cp, readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'
import { bundleId, isDevMode, programDirectory, version } from '../environment.ts'
import { getPendingUpdatesDir, getShipItStatePath } from '../paths.ts'
import { runtime } from '../runtime.ts'
import { log } from '../support/log.ts'

const run = promisify(execFile)
const NAME = 'Orvelle Tessary'

/** Returns the application bundle that contains this path, if it is outside the Applications folders. */
export function findMisplacedBundle(place: string, home: string): string | undefined {
  // The lazy match ends at the first ".app/", so a bundle nested in another yields the outer one.
  // The slash is required, which is why the caller appends one.
  const bundle = /^(.*?\.app)\//.exec(place)?.[1]
  const homes = ['/Applications', path.posix.join(home, 'Applications')]
  // Only the direct parent folder counts: a bundle in a subfolder of /Applications is reported
  // too.
  return bundle && !homes.includes(path.posix.dirname(bundle)) ? bundle : undefined
}

/** Offers to move the application. macOS prevents updates for applications that run from the downloads folder. */
export async function checkInstallLocation(): Promise<void> {
  if (process.platform !== 'darwin' || isDevMode) return
  // Not awaited, so a slow disk does not delay the question. It catches its own errors.
  void logInstallState()
  const bundle = findMisplacedBundle(`${programDirectory}/`, runtime.path('home'))
  if (!bundle) return
  const choice = await runtime.showMessage({
    message: 'Move to Applications folder?',
    detail: `${NAME} must live in the Applications folder to be able to run correctly.`,
    buttons: ['Move to Applications folder', `Quit ${NAME}`],
  })
  if (choice !== 0) runtime.exit()
  const target = path.join('/Applications', path.basename(bundle))
  // Has to come before the copy, which would write over the files of a running program.
  if (await isRunning(target)) {
    const message = `Another version of ${NAME} is currently running. Quit it, then launch this version of the app again.`
    await runtime.showMessage({ message, buttons: ['OK'] })
    runtime.exit()
  }
  // Keeps relative links inside the bundle as they are. Otherwise they would be rewritten to point
  // into the old place.
  await cp(bundle, target, { recursive: true, verbatimSymlinks: true })
  await run('open', ['-n', target])
  runtime.exit()
}

async function isRunning(bundle: string): Promise<boolean> {
  const { stdout } = await run('ps', ['-axo', 'command='])
  // The slash keeps a bundle whose name merely begins the same from matching.
  return stdout.split('\n').some(command => command.startsWith(`${bundle}/`))
}

async function logInstallState(): Promise<void> {
  try {
    // An absent file or folder is a normal result here, not an error.
    const [state, pendingUpdates] = await Promise.all([
      stat(getShipItStatePath()).catch(() => undefined),
      readdir(getPendingUpdatesDir()).catch(() => []),
    ])
    log.info('[Startup] launch context + Squirrel install state', {
      argv: process.argv.slice(0, 2), // the rest may contain a link with a token
      version,
      bundleId,
      shipItStateExists: state !== undefined,
      shipItStateMtime: state?.mtime.toISOString() ?? null,
      shipItStateSize: state?.size ?? null,
      pendingUpdates,
    })
  } catch (error) {
    log.warn('[Startup] Failed to read Squirrel install state', error)
  }
}
