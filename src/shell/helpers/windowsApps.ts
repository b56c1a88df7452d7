import path from 'node:path'
import type { InstalledPhotoApp } from '../channels.ts'
import type { Run } from './macApps.ts'

interface Rule {
  /** The program's name in the list of installed ones. */
  displayName: string
  match?: 'partial' | 'startsWith'
  /** Relative to the install location. */
  executable: string
  /** The location of programs that do not register it. */
  location?: string
}

const INSTALLED_APPS_WINDOWS_REGISTRY_KEYS: Record<string, Rule> = {
  aftershoot: { displayName: 'Aftershoot', match: 'partial', executable: 'aftershoot.exe' },
  ...Object.fromEntries(
    [26, 25, 24, 23, 22, 21, 20, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3].map((version): [string, Rule] => [
      `captureOne${version}`,
      { displayName: `Capture One ${version}`, match: 'startsWith', executable: 'CaptureOne.exe' },
    ]),
  ),
  lightroomClassic: {
    displayName: 'Adobe Lightroom Classic',
    executable: 'Adobe Lightroom Classic\\Lightroom.exe',
  },
  lightroomCC: { displayName: 'Adobe Lightroom', executable: 'Adobe Lightroom CC\\lightroom.exe' },
  photoshop: { displayName: 'Adobe Photoshop', match: 'partial', executable: 'Photoshop.exe' },
  photoMechanic: {
    displayName: 'Photo Mechanic',
    executable: 'Photo Mechanic.exe',
    location: 'C:\\Program Files\\Camera Bits\\Photo Mechanic',
  },
  photoMechanicPlus: {
    displayName: 'Photo Mechanic Plus',
    executable: 'Photo Mechanic Plus.exe',
    location: 'C:\\Program Files\\Camera Bits\\Photo Mechanic Plus',
  },
  imagenAI: { displayName: 'ImagenAI', match: 'partial', executable: 'ImagenAI.exe' },
}

const LIST_INSTALLED = `[Console]::OutputEncoding = [Text.Encoding]::UTF8
$places = 'HKCU:\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\*',
  'HKLM:\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\*',
  'HKLM:\\Software\\Wow6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\*'
Get-ItemProperty $places -ErrorAction SilentlyContinue | ForEach-Object {
  '---start---'
  "name: $($_.DisplayName)"
  "version: $($_.DisplayVersion)"
  "location: $($_.InstallLocation)"
  '---end---'
}`

/** Searches the system's list of installed programs. */
export async function findWindowsApps(
  run: Run,
  exists: (file: string) => Promise<boolean>,
): Promise<InstalledPhotoApp[]> {
  const { stdout, stderr } = await run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', LIST_INSTALLED])
  if (stderr) throw new Error(stderr)
  const entries = readEntries(stdout)
  const rows = Object.entries(INSTALLED_APPS_WINDOWS_REGISTRY_KEYS).map(async ([id, rule]) => {
    const entry = entries.find(({ name }) => matches(rule, name))
    const location = rule.location ?? entry?.location
    if (!entry || (!entry.version && !location)) return []
    const file = location ? path.win32.join(location, rule.executable) : ''
    const found = file !== '' && (await exists(file))
    const place = found ? { path: file, fileName: path.win32.basename(file) } : { path: '', fileName: '' }
    return [{ id, version: entry.version, ...place }]
  })
  return (await Promise.all(rows)).flat()
}

function readEntries(output: string) {
  return output
    .split('---start---')
    .filter(piece => piece.includes('name:'))
    .map(piece => {
      const read = (key: string) => new RegExp(`^${key}:(.*)$`, 'm').exec(piece)?.[1]?.trim() ?? ''
      return { name: read('name'), version: read('version'), location: read('location') }
    })
}

function matches({ displayName, match }: Rule, name: string): boolean {
  if (match === 'partial') return name.includes(displayName)
  return match === 'startsWith' ? name.startsWith(displayName) : name === displayName
}
