import type { Drive } from '../../clients/engine/drives.ts'
import { lastPathSegment, separatorOf, volumeRootOfPath } from '../../core/fileNames.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'

const INTERNAL_DRIVE = 'internal_drive'
const UNKNOWN_DRIVE = 'Unknown'

/** The name of the drive that photographs come from: its own where it is known, else as far as its path shows it. */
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

/** The same as the photographer reads it. */
export function driveDisplayTitle(source: Parameters<typeof volumeLabel>[0], t: Translate): string {
  const label = volumeLabel(source)
  if (label === INTERNAL_DRIVE) return t('ingest.driveTitle.internal')
  return label === UNKNOWN_DRIVE ? t('ingest.driveTitle.unknown') : label
}

/** From which photographs can come: cards, and drives that were plugged in. */
export const isSourceDrive = ({ driveIsInternal, driveType, driveModel }: Drive): boolean =>
  (!driveIsInternal || driveType === 'DigitalCard') && driveModel !== 'Disk Image'

/** Cards of one camera come to the same place: one can have taken that of another between two looks. */
export function compareDrives(before: readonly Drive[], now: readonly Drive[]): { gone: Drive[]; come: Drive[] } {
  const without = (some: readonly Drive[], others: readonly Drive[]) =>
    some.filter(
      one =>
        !others.some(other => other.mountPoint === one.mountPoint && other.driveVolumeUuid === one.driveVolumeUuid),
    )
  return { gone: without(before, now), come: without(now, before) }
}
