import type { Drive } from '../../clients/engine/drives.ts'
import { lastPathSegment, separatorOf, volumeRootOfPath } from '../../core/fileNames.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'

const INTERNAL_DRIVE = 'internal_drive'
const UNKNOWN_DRIVE = 'Unknown'

/** Returns the name of the drive that photographs come from: its own name if known, or else what its path shows. */
export function volumeLabel({ path = '', drive }: { path?: string; drive?: Drive }): string {
  const place = drive?.mountPoint || path
  if (separatorOf(place) === '\\') {
    const [letter = ''] = place.split('\\')
    return drive?.mountName ? `${drive.mountName} (${letter})` : letter
  }
  if (drive?.driveIsInternal && drive.driveType !== 'DigitalCard') return INTERNAL_DRIVE
  if (!drive && !place.startsWith('/Volumes')) return INTERNAL_DRIVE
  const name =
    drive?.driveName || drive?.mountName || (place === '/Volumes' ? '' : lastPathSegment(volumeRootOfPath(place)))
  return name.length > 23 ? `${name.slice(0, 20)}...` : name || UNKNOWN_DRIVE
}

/** Returns the drive's name in the photographer's language. */
export function driveDisplayTitle(source: Parameters<typeof volumeLabel>[0], t: Translate): string {
  const label = volumeLabel(source)
  if (label === INTERNAL_DRIVE) return t('ingest.driveTitle.internal')
  return label === UNKNOWN_DRIVE ? t('ingest.driveTitle.unknown') : label
}

/** Whether photographs can come from the drive: it is a card, or was plugged in. */
export const isSourceDrive = ({ driveIsInternal, driveType, driveModel }: Drive): boolean =>
  (!driveIsInternal || driveType === 'DigitalCard') && driveModel !== 'Disk Image'

/**
 * Compares the drives by volume id too, because cards of one camera use the same path and can be exchanged between two
 * checks.
 */
export function compareDrives(before: readonly Drive[], now: readonly Drive[]): { gone: Drive[]; come: Drive[] } {
  const without = (some: readonly Drive[], others: readonly Drive[]) =>
    some.filter(
      one =>
        !others.some(other => other.mountPoint === one.mountPoint && other.driveVolumeUuid === one.driveVolumeUuid),
    )
  return { gone: without(before, now), come: without(now, before) }
}
