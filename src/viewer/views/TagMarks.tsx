import type { Asset } from '../../images/model/image.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import type { Orientation } from '../../ui/tooltips/TooltipBubble.tsx'
import { setImageRejected, setImageTagged } from '../ratings.ts'
import { TagRejectCheckbox } from './TagRejectCheckbox.tsx'

interface TagMarksProps {
  image: Pick<Asset, 'id' | 'tag'>
  size?: 'small' | 'large'
  onThumbnail?: boolean
  isSelected?: boolean
  isOnDark?: boolean
  orientation: Orientation
  /** The arrow offsets of the two tooltips. */
  arrowOffsets: readonly [number, number]
  /** The beginning of the boxes' test ids. */
  testId?: string
  /** Whether the boxes can be clicked. While no pointer is on the thumbnail, they only show the tag. */
  isLive?: boolean
}

const marks = [
  {
    mark: 'rejected',
    iconStyle: 'cross',
    text: 'shortcuts.shortcut.rejectImage',
    command: 'reject-image',
    set: setImageRejected,
  },
  { mark: 'tagged', iconStyle: 'tick', text: 'shortcuts.shortcut.tagImage', command: 'tag-image', set: setImageTagged },
] as const

/** The boxes that reject an image and tag it. */
export function TagMarks({
  image: { id, tag },
  testId,
  isLive = true,
  arrowOffsets,
  orientation,
  ...look
}: TagMarksProps) {
  const { t } = useTranslation()
  return marks.map(({ mark, iconStyle, text, command, set }, at) => (
    <TagRejectCheckbox
      key={mark}
      iconStyle={iconStyle}
      label={t(text)}
      selected={tag === mark}
      size={look.size}
      onThumbnail={look.onThumbnail}
      imageSelected={look.isSelected}
      darkBackground={look.isOnDark}
      tooltipText={t(tag === mark ? 'shortcuts.shortcut.untagImage' : text)}
      tooltipShortcut={tag === mark ? 'untag-image' : command}
      tooltipOrientation={orientation}
      tooltipArrowOffset={arrowOffsets[at]}
      testId={testId && `${testId}-${mark}-checkbox`}
      onChange={isLive ? on => set(id, on) : undefined}
    />
  ))
}
