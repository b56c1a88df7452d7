import type { DriveAttributes } from '../../../platform/engine/contract.ts'

export type QuickIngestOffer =
  | { shouldShow: true; mountPoint: string }
  | { shouldShow: false; reason?: 'external_hard_drive_present' | 'no_digital_card' }
  | { shouldShow: false; reason: 'multiple_digital_cards'; numberOfCardsMounted: number }

const isCard = ({ drive_type }: DriveAttributes) => drive_type === 'DigitalCard'
const isDiskImage = ({ model }: DriveAttributes) => model === 'Disk Image'

/** Returns the drives that photographs can be imported from: cards and drives that were plugged in. */
const importDrives = (drives: readonly DriveAttributes[]) =>
  drives.filter(drive => (!drive.internal || isCard(drive)) && !isDiskImage(drive))

/** Offers to copy a card with one click if it is the only card and no other drive is plugged in. */
export function quickIngestOffer(drives: readonly DriveAttributes[]): QuickIngestOffer {
  const plugged = importDrives(drives)
  const cards = plugged.filter(isCard)
  if (plugged.length > cards.length) return { shouldShow: false, reason: 'external_hard_drive_present' }
  if (cards.length > 1)
    return { shouldShow: false, reason: 'multiple_digital_cards', numberOfCardsMounted: cards.length }
  return cards[0]
    ? { shouldShow: true, mountPoint: cards[0].mount_point }
    : { shouldShow: false, reason: 'no_digital_card' }
}
