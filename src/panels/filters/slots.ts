import type { ReactNode } from 'react'
import { selectIsPeopleFeatureVisible } from '../../assessments/select/people.ts'
import type { RootState } from '../../core/store.ts'
import { selectCameraOptionCount, selectDateOptionCount, selectLensOptionCount } from '../../filters/counts.ts'
import { selectHasSubfolders } from '../../filters/folders.ts'
import type { FilterType } from '../../images/model/filter.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import { FirstPassFilterSlot } from './FirstPassFilterMenus.tsx'
import { FocusScoreFilterMenu } from './FocusScoreFilterMenu.tsx'
import { FolderFilterMenu } from './FolderFilterMenu.tsx'
import { CameraFilterMenu, DateFilterMenu, LensFilterMenu } from './ListMenus.tsx'
import { PeopleFilter } from './people/PeopleFilter.tsx'
import { ColorFilterButtons, RatingFilterButtons, TagFilterButtons } from './ValueButtons.tsx'

/** A filter in the panel, and in the menu that chooses the panel's filters. */
interface FilterSlot {
  Control: () => ReactNode
  label: PlainMessageId
  isOffered?: (state: RootState) => boolean
  /** Whether there is anything to choose from. If not, `whyUseless` explains it. */
  isUseful?: (state: RootState) => boolean
  whyUseless?: PlainMessageId
}

/**
 * The filters in the order of the panel and its menu. A type without a slot of its own names the slot that includes it.
 */
const slots: Record<FilterType, FilterSlot | FilterType> = {
  SHOW_BY_FIRST_PASS_RESULT: { Control: FirstPassFilterSlot, label: 'toolbar.filters.moreMenu.firstPass' },
  SHOW_BY_FIRST_PASS_PLUS: 'SHOW_BY_FIRST_PASS_RESULT',
  SHOW_BY_PERSON: {
    Control: PeopleFilter,
    label: 'toolbar.filters.moreMenu.people',
    isOffered: state => selectIsPeopleFeatureVisible(state, selectActiveProjectId(state)),
  },
  SHOW_BY_FOCUS_SCORE: { Control: FocusScoreFilterMenu, label: 'toolbar.filters.moreMenu.focus' },
  SHOW_BY_RATING: { Control: RatingFilterButtons, label: 'toolbar.filters.moreMenu.star' },
  SHOW_BY_COLOR: { Control: ColorFilterButtons, label: 'toolbar.filters.moreMenu.color' },
  SHOW_BY_TAG: { Control: TagFilterButtons, label: 'toolbar.filters.moreMenu.tags' },
  SHOW_BY_CAMERA_MODEL: {
    Control: CameraFilterMenu,
    label: 'toolbar.filters.moreMenu.camera',
    isUseful: state => selectCameraOptionCount(state) > 1,
    whyUseless: 'toolbar.filters.moreMenu.sameCameraTooltip',
  },
  SHOW_BY_DATE: {
    Control: DateFilterMenu,
    label: 'toolbar.filters.moreMenu.captureDate',
    isUseful: state => selectDateOptionCount(state) > 1,
    whyUseless: 'toolbar.filters.moreMenu.sameCaptureDateTooltip',
  },
  SHOW_BY_CAMERA_LENS: {
    Control: LensFilterMenu,
    label: 'toolbar.filters.moreMenu.lens',
    isUseful: state => selectLensOptionCount(state) > 1,
    whyUseless: 'toolbar.filters.moreMenu.sameLensTooltip',
  },
  SHOW_BY_FOLDER: {
    Control: FolderFilterMenu,
    label: 'toolbar.filters.moreMenu.folder',
    isUseful: selectHasSubfolders,
    whyUseless: 'toolbar.filters.moreMenu.sourceFolderNoSubfoldersTooltip',
  },
}

const kinds = Object.keys(slots) as FilterType[]

export const filterSlots = kinds.flatMap(type => {
  const slot = slots[type]
  return typeof slot === 'string' ? [] : [{ type, ...slot }]
})

/** Returns the types of filters that belong to a slot. */
export const kindsServedBy = (slot: FilterType): FilterType[] =>
  kinds.filter(type => type === slot || slots[type] === slot)

/** Returns the offered slots as a text, so that the selector's result stays equal until they change. */
export const selectOfferedSlots = (state: RootState): string =>
  filterSlots
    .filter(({ isOffered }) => isOffered?.(state) ?? true)
    .map(({ type }) => type)
    .join()
