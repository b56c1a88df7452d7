import { stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { DriveAttributes, DriveResource } from '../contract.ts'

/** What is mounted now. Asks other programs, so it takes a moment. */
export async function findDrives(): Promise<DriveResource[]> {
  const system = await import('systeminformation') // large, and not needed to show pictures
  const [devices, spaces] = await Promise.all([system.blockDevices(), system.fsSize()])
  const real = spaces.filter(
    ({ fs, mount }) => mount && !isPartOfMac(mount) && (/^(\/dev\/|[A-Z]:)/i.test(fs) || isNetwork(fs)),
  )
  return await Promise.all(
    real.map(async ({ fs, mount, size, available }): Promise<DriveResource> => {
      const device = devices.find(({ mount: at }) => at && slashless(at) === slashless(mount))
      const mount_point = /^[A-Z]:$/i.test(mount) ? `${mount}\\` : mount
      const removable = !!device?.removable || /usb|thunderbolt|firewire|sd|mmc/i.test(device?.protocol ?? '')
      const internal = !removable && !isNetwork(fs)
      const name = device?.label || basename(mount_point) || mount_point
      const identity = device?.uuid || `${fs} ${mount_point}`
      return {
        type: 'drive',
        id: identity,
        attributes: {
          internal,
          protocol: device?.protocol || (isNetwork(fs) ? 'Network' : ''),
          vendor: '',
          model: device?.model ?? '',
          capacity: size,
          available_space: available,
          media_uuid: identity,
          volume_uuid: identity,
          drive_type: await typeOf(mount_point, removable, device?.physical),
          mount_point,
          mount_name: basename(mount_point) || mount_point,
          name,
        },
      }
    }),
  )
}

/** A card is what a camera has written on. */
async function typeOf(mount: string, removable: boolean, physical?: string): Promise<DriveAttributes['drive_type']> {
  if (removable && (await stat(join(mount, 'DCIM')).catch(() => undefined))?.isDirectory()) return 'DigitalCard'
  return physical === 'HDD' ? 'HardDisk' : 'SolidState'
}

/** macOS parts its own disk. All of it shows under "/", too: else each file would be found twice. */
const isPartOfMac = (mount: string): boolean => mount.startsWith('/System/Volumes/')
function isNetwork(fs: string): boolean {
  return /^(\/\/|\\\\|[^/\\]+:\/)/.test(fs) && !/^[A-Z]:/i.test(fs)
}
function slashless(path: string): string {
  return path.replace(/[/\\]$/, '')
}
