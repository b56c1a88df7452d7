import path from 'node:path'
import { quoteForAppleScript } from '../../../platform/runtime/scheme.ts'
import type { InstalledPhotoApp } from '../channels.ts'

/** Runs a program with its arguments. Rejects when it fails. */
export type Run = (program: string, args: string[]) => Promise<{ stdout: string; stderr: string }>

const captureOne = (version: number, maker: string, number = version) =>
  [`captureOne${version}`, `com.${maker}.captureone${number}`] as const

const INSTALLED_APPS_kMDItemCFBundleIdentifiers = new Map([
  ['aftershoot', 'com.electron.aftershoot'],
  ...[26, 25, 24, 23, 22, 21, 20].map(version => captureOne(version, 'captureone', version - 7)),
  ...[12, 11, 10, 9, 8, 7, 6, 5, 4, 3].map(version => captureOne(version, 'phaseone')),
  ['lightroomCC', 'com.adobe.lightroomCC'],
  ['lightroomClassic', 'com.adobe.LightroomClassicCC7'],
  ['orvelleDaskel', 'com.velmark.orvelle'],
  ['photoMechanic', 'com.camerabits.PhotoMechanic'],
  ['photoMechanicPlus', 'com.camerabits.PhotoMechanic'],
  ['photoshop', 'com.adobe.Photoshop'],
  ['imagenAI', 'ImagenAI'],
])
/** Two programs share one identifier. The endings of their names tell them apart. */
const nameEnds: Record<string, string> = { photoMechanic: '6.app', photoMechanicPlus: 'Plus.app' }

/** Finds each program with Spotlight. Copies on mounted volumes do not count. */
export async function findMacApps(run: Run, home: string): Promise<InstalledPhotoApp[]> {
  const rows = Array.from(INSTALLED_APPS_kMDItemCFBundleIdentifiers, async ([id, identifier]) => {
    for (const place of await findPlaces(run, id, identifier, home)) {
      const version = await readVersion(run, place)
      if (version !== undefined) return [{ id, path: place, fileName: path.posix.basename(place), version }]
    }
    return []
  })
  return (await Promise.all(rows)).flat()
}

async function findPlaces(run: Run, id: string, identifier: string, home: string): Promise<string[]> {
  const found = await run('mdfind', [`kMDItemCFBundleIdentifier=${identifier}`]).catch(() => null)
  if (!found) return [] // its error output does not always mean an error
  const rank = (place: string) => {
    if (place.startsWith('/Applications')) return 0
    return place.startsWith(path.posix.join(home, 'Applications')) ? 1 : 2
  }
  return found.stdout
    .split('\n')
    .filter(place => place && !place.includes('/Volumes') && place.includes(nameEnds[id] ?? ''))
    .sort((a, b) => rank(a) - rank(b))
}

async function readVersion(run: Run, place: string): Promise<string | undefined> {
  const name = path.posix.basename(place)
  try {
    if (name.includes('Lightroom Classic') && name.includes('.app')) {
      const { stdout } = await run('defaults', ['read', `${place}/Contents/Info`, 'CFBundleVersion'])
      return stdout.trim()
    }
    const { stdout, stderr } = await run('osascript', ['-e', `get version of application ${quoteForAppleScript(name)}`])
    if (!stderr) return stdout.split(',')[0]!.trim()
    console.log(stderr)
  } catch (error) {
    console.log(`The version of ${place} cannot be read`, error)
  }
}
