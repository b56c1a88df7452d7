import { type Drive, getDriveInfo } from '../../clients/engine/drives.ts'
import { getFilesByAssetList } from '../../clients/engine/files.ts'
import type { ShipFile, TransferArguments } from '../model/operations.ts'

interface Transfer extends Pick<TransferArguments, 'type' | 'destination' | 'destinationRelationship'> {
  filesToProcess: readonly ShipFile[]
}
type DiskSpace =
  | { hasEnoughDiskSpace: 'verified' | 'unknown' }
  | { hasEnoughDiskSpace: false; transferBytes: number; availableBytes: number }

/** Whether the destination has room. Nobody waits for an answer that cannot be had. */
export async function checkTransferDiskSpace(given: Transfer): Promise<DiskSpace> {
  const { type, destination, destinationRelationship, filesToProcess } = given
  const [first] = filesToProcess
  if (!first || destinationRelationship === 'self') return { hasEnoughDiskSpace: 'verified' }
  const [drives, transferBytes] = await Promise.all([getDriveInfo(destination), sizeOf(filesToProcess)])
  const [drive] = drives ?? []
  if (type === 'move' && drive && isSameVolume(drive, (await getDriveInfo(first.path))?.[0]))
    return { hasEnoughDiskSpace: 'verified' }
  if (drive?.availableBytes === undefined || transferBytes === null) return { hasEnoughDiskSpace: 'unknown' }
  const { availableBytes } = drive
  if (transferBytes > availableBytes) return { hasEnoughDiskSpace: false, transferBytes, availableBytes }
  return { hasEnoughDiskSpace: 'verified' }
}

const isSameVolume = (one: Drive, other: Drive | undefined) =>
  !!one.driveVolumeUuid && one.driveVolumeUuid === other?.driveVolumeUuid

async function sizeOf(files: readonly ShipFile[]): Promise<number | null> {
  const { data } = await getFilesByAssetList(files.map(({ id }) => id))
  if (!data) return null
  const [error, size] = await tessaryApi.fileSystem.sumFileSizes(data.map(({ path }) => path))
  return error ? null : size
}
