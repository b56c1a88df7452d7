import { type Drive, getDriveInfo } from '../../clients/engine/drives.ts'
import { getFilesByAssetList } from '../../clients/engine/files.ts'
import type { ShipFile, TransferArguments } from '../model/operations.ts'

interface Transfer extends Pick<TransferArguments, 'type' | 'destination' | 'destinationRelationship'> {
  filesToProcess: readonly ShipFile[]
}
type DiskSpace =
  | { hasEnoughDiskSpace: 'verified' | 'unknown' }
  | { hasEnoughDiskSpace: false; transferBytes: number; availableBytes: number }

/** Checks whether the destination has enough space. The answer can be "unknown", which must not block the transfer. */
export async function checkTransferDiskSpace(given: Transfer): Promise<DiskSpace> {
  const { type, destination, destinationRelationship, filesToProcess } = given
  const [first] = filesToProcess
  if (!first || destinationRelationship === 'self') return { hasEnoughDiskSpace: 'verified' }
  const [drives, files] = await Promise.all([
    getDriveInfo(destination),
    getFilesByAssetList(filesToProcess.map(({ id }) => id)),
  ])
  const paths = files.data?.map(({ path }) => path)
  const size = paths ? await sizeOf(paths) : null
  const [drive] = drives ?? []
  if (type === 'move' && drive && isSameVolume(drive, (await getDriveInfo(first.path))?.[0]))
    return { hasEnoughDiskSpace: 'verified' }
  if (drive?.availableBytes === undefined || !paths || size === null) return { hasEnoughDiskSpace: 'unknown' }
  const { availableBytes } = drive
  if (size <= availableBytes) return { hasEnoughDiskSpace: 'verified' }
  const transferBytes = size - (type === 'copy' ? await sizeOfCopies(paths, destination) : 0)
  return transferBytes > availableBytes
    ? { hasEnoughDiskSpace: false, transferBytes, availableBytes }
    : { hasEnoughDiskSpace: 'verified' }
}

const isSameVolume = (one: Drive, other: Drive | undefined) =>
  !!one.driveVolumeUuid && one.driveVolumeUuid === other?.driveVolumeUuid

async function sizeOf(paths: readonly string[]): Promise<number | null> {
  const [error, size] = await tessaryApi.fileSystem.sumFileSizes([...paths])
  return error ? null : size
}

/** Returns the size of files that an interrupted copy has already delivered. They need no more space. */
async function sizeOfCopies(paths: readonly string[], destination: string): Promise<number> {
  const { basename, join } = tessaryApi.fileHelper.path
  const [, names] = await tessaryApi.fileSystem.getFilesFromPath(destination)
  const there = new Set(names)
  const copies = paths.map(path => basename(path)).filter(name => there.has(name))
  return (await sizeOf(copies.map(name => join(destination, name)))) ?? 0
}
