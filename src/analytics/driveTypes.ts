import { type Drive, getDriveInfo } from '../clients/engine/drives.ts'
import { separatorOf } from '../core/fileNames.ts'

export type DriveTypeForAnalytics = 'internal_disk' | 'memory_card' | 'external_hdd' | 'external_ssd' | 'unknown'

const externalTypes: Record<Drive['driveType'], DriveTypeForAnalytics> = {
  DigitalCard: 'memory_card',
  HardDisk: 'external_hdd',
  SolidState: 'external_ssd',
}

export function driveTypeForAnalytics(drive: Drive | undefined): DriveTypeForAnalytics {
  if (!drive) return 'unknown'
  return drive.driveIsInternal ? 'internal_disk' : (externalTypes[drive.driveType] ?? 'unknown')
}

export function isPathOnMount(path: string, mountPoint: string | undefined): boolean {
  if (!mountPoint) return false
  const separator = separatorOf(mountPoint)
  return path === mountPoint || path.startsWith(mountPoint.endsWith(separator) ? mountPoint : mountPoint + separator)
}

/** Returns the type of the innermost drive that holds the path, because every disk lies within "/". */
export function destinationDriveType(path: string, drives: readonly Drive[]): DriveTypeForAnalytics {
  const holding = drives.filter(({ mountPoint }) => isPathOnMount(path, mountPoint))
  return driveTypeForAnalytics(holding.sort((a, b) => b.mountPoint.length - a.mountPoint.length)[0])
}

export const backupDriveAnalytics = (paths: readonly string[], drives: readonly Drive[]) => ({
  backupDestinationCount: paths.length,
  backupDestinationDriveTypes: paths.map(path => destinationDriveType(path, drives)),
})

/**
 * Finds out the drive type of a folder that was just chosen, for an event about it. Nobody waits for the engine's
 * answer.
 */
export async function withPathDriveType(path: string, tell: (type: DriveTypeForAnalytics) => void): Promise<void> {
  tell(driveTypeForAnalytics((await getDriveInfo(path))?.[0]))
}
