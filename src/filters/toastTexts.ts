import type { ColorLabel, ImageTag } from '../images/model/image.ts'
import type { PlainMessageId } from '../ui/locales/messages.ts'

/** The texts with which the toast of a changed filter names its values. */
export const colorFilterToastIds: Record<ColorLabel, PlainMessageId> = {
  Red: 'toolbar.filters.toast.color.red',
  Yellow: 'toolbar.filters.toast.color.yellow',
  Green: 'toolbar.filters.toast.color.green',
  Blue: 'toolbar.filters.toast.color.blue',
  Purple: 'toolbar.filters.toast.color.purple',
}

export const tagFilterToastIds: Record<ImageTag, PlainMessageId> = {
  tagged: 'toolbar.filters.toast.tag.tagged',
  untagged: 'toolbar.filters.toast.tag.untagged',
  rejected: 'toolbar.filters.toast.tag.rejected',
}
