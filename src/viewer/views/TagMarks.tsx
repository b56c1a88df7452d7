import type { Asset } from '../../images/model/image.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { TagRejectCheckbox } from '../../ui/ratings/TagRejectCheckbox.tsx'
import type { Orientation } from '../../ui/tooltips/TooltipBubble.tsx'
import { setImageRejected, setImageTagged } from '../ratings.ts'

interface TagMarksProps {
  image: Pick<Asset, 'id' | 'tag'>
  size?: 'small' | 'large'
  onThumbnail?: boolean
  isSelected?: boolean
  isOnDark?: boolean
  orientation: Orientation
  /** Of the tooltips of the two boxes. */
  arrowOffsets: readonly [number, number]
  /** Before the names that tests know the boxes by. */
  testId?: string
}

/** The boxes that reject an image and tag it. */
export function TagMarks({ image: { id, tag }, testId, arrowOffsets, orientation, ...look }: TagMarksProps) {
  const { t } = useTranslation()
  const ground = { size: look.size, onThumbnail: look.onThumbnail, imageSelected: look.isSelected }
  const box = (mark: 'rejected' | 'tagged') => ({
    ...ground,
    darkBackground: look.isOnDark,
    selected: tag === mark,
    tooltipOrientation: orientation,
    ...(tag === mark && { tooltipText: t('shortcuts.shortcut.untagImage'), tooltipShortcut: 'untag-image' }),
    testId: testId && `${testId}-${mark}-checkbox`,
  })
  return (
    <>
      <TagRejectCheckbox
        iconStyle="cross"
        label={t('shortcuts.shortcut.rejectImage')}
        tooltipText={t('shortcuts.shortcut.rejectImage')}
        tooltipShortcut="reject-image"
        tooltipArrowOffset={arrowOffsets[0]}
        onChange={on => setImageRejected(id, on)}
        {...box('rejected')}
      />
      <TagRejectCheckbox
        iconStyle="tick"
        label={t('shortcuts.shortcut.tagImage')}
        tooltipText={t('shortcuts.shortcut.tagImage')}
        tooltipShortcut="tag-image"
        tooltipArrowOffset={arrowOffsets[1]}
        onChange={on => setImageTagged(id, on)}
        {...box('tagged')}
      />
    </>
  )
}
