import { execFile } from 'node:child_process'
import { stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { promisify } from 'node:util'
import type { DriveAttributes, DriveResource } from '../contract.ts'

/** Lists the drives that are mounted. This asks other programs, so it takes a moment. */
export async function findDrives(platform: NodeJS.Platform = process.platform): Promise<DriveResource[]> {
  const system = await import('systeminformation') // large, and not needed to show pictures
  const [devices, spaces, disks, outside] = await Promise.all([
    system.blockDevices(),
    system.fsSize(),
    platform === 'win32' ? system.diskLayout() : [], // on Windows only these tell how a drive is connected
    platform === 'darwin' ? outsideOfMac() : new Set<string>(),
  ])
  const real = spaces.filter(
    ({ fs, mount }) => mount && !isPartOfMac(mount) && (/^(\/dev\/|[A-Z]:)/i.test(fs) || isNetwork(fs)),
  )
  return await Promise.all(
    real.map(async ({ fs, mount, size, available }): Promise<DriveResource> => {
      const device = devices.find(({ mount: at }) => at && slashless(at) === slashless(mount))
      const isLetter = /^[A-Z]:$/i.test(mount)
      const mount_point = isLetter ? `${mount}\\` : mount
      const protocol = device?.protocol || disks.find(disk => disk.device === device?.device)?.interfaceType || ''
      const isOutside = !!device?.removable || OUTSIDE.test(protocol) || outside.has(mount)
      // Some card readers count as internal disks. Cameras use only FAT file systems. Computers have FAT partitions,
      // too, but without a camera's folder.
      const isCard = (isOutside || /fat/i.test(device?.fsType ?? '')) && (await isOfCamera(mount_point))
      const internal = !isOutside && !isCard && !isNetwork(fs)
      const name = device?.label || basename(mount_point) || mount_point
      const identity = device?.uuid || `${fs} ${mount_point}`
      return {
        type: 'drive',
        id: identity,
        attributes: {
          internal,
          protocol: protocol || (isNetwork(fs) ? 'Network' : ''),
          vendor: '',
          model: device?.model ?? '',
          capacity: size,
          available_space: available,
          media_uuid: identity,
          volume_uuid: identity,
          drive_type: typeOf(isCard, device?.physical),
          mount_point,
          mount_name: isLetter ? (device?.label ?? '') : basename(mount_point) || mount_point,
          name,
        },
      }
    }),
  )
}

const OUTSIDE = /usb|thunderbolt|firewire|1394|sd|mmc|secure digital/i

/** Returns the mount points of external disks. On Thunderbolt they have the same protocol as internal ones. */
async function outsideOfMac(): Promise<Set<string>> {
  const answer = promisify(execFile)('diskutil', ['info', '-all'], { maxBuffer: 2 ** 26 })
  const { stdout } = await answer.catch(() => ({ stdout: '' }))
  const disks = stdout.split('**********').filter(disk => /Device Location: +External/.test(disk))
  const mounts = disks.map(disk => !/Protocol: +Disk Image/.test(disk) && /Mount Point: +(\/.*)/.exec(disk)?.[1])
  return new Set(mounts.filter(mount => typeof mount === 'string'))
}

const isOfCamera = async (mount: string) => !!(await stat(join(mount, 'DCIM')).catch(() => undefined))?.isDirectory()

function typeOf(isCard: boolean, physical?: string): DriveAttributes['drive_type'] {
  if (isCard) return 'DigitalCard'
  return physical === 'HDD' ? 'HardDisk' : 'SolidState'
}

/** Whether this is a volume of the Mac's own disk. Its files show under "/", too, and would be found twice. */
const isPartOfMac = (mount: string): boolean => mount.startsWith('/System/Volumes/')
function isNetwork(fs: string): boolean {
  return /^(\/\/|\\\\|[^/\\]+:\/)/.test(fs) && !/^[A-Z]:/i.test(fs)
}
function slashless(path: string): string {
  return path.replace(/[/\\]$/, '')
}
