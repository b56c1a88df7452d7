import { useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import { selectIsPeopleFeatureVisible } from '../../assessments/select/people.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectCameraOptionCount, selectDateOptionCount, selectLensOptionCount } from '../../filters/counts.ts'
import { selectHasSubfolders } from '../../filters/folders.ts'
import { filterCleared } from '../../images/images.ts'
import type { FilterType } from '../../images/model/filter.ts'
import { selectActiveFilterTypes, selectActiveProjectId } from '../../projects/select.ts'
import { addActiveFilterType, removeActiveFilterType } from '../../projects/state.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { menuPopupZIndex } from '../../ui/menus/MenuPopup.tsx'
import { MoreMenuButton } from '../../ui/menus/MoreMenuButton.tsx'

interface Kind {
  type: FilterType
  label: PlainMessageId
  /** Whether there is anything to choose between, and what is said where there is not. */
  isUseful?: (state: RootState) => boolean
  whyUseless?: PlainMessageId
}

const kinds: readonly Kind[] = [
  { type: 'SHOW_BY_FIRST_PASS_RESULT', label: 'toolbar.filters.moreMenu.firstPass' },
  { type: 'SHOW_BY_PERSON', label: 'toolbar.filters.moreMenu.people' },
  { type: 'SHOW_BY_FOCUS_SCORE', label: 'toolbar.filters.moreMenu.focus' },
  { type: 'SHOW_BY_RATING', label: 'toolbar.filters.moreMenu.star' },
  { type: 'SHOW_BY_COLOR', label: 'toolbar.filters.moreMenu.color' },
  { type: 'SHOW_BY_TAG', label: 'toolbar.filters.moreMenu.tags' },
  {
    type: 'SHOW_BY_CAMERA_MODEL',
    label: 'toolbar.filters.moreMenu.camera',
    isUseful: state => selectCameraOptionCount(state) > 1,
    whyUseless: 'toolbar.filters.moreMenu.sameCameraTooltip',
  },
  {
    type: 'SHOW_BY_DATE',
    label: 'toolbar.filters.moreMenu.captureDate',
    isUseful: state => selectDateOptionCount(state) > 1,
    whyUseless: 'toolbar.filters.moreMenu.sameCaptureDateTooltip',
  },
  {
    type: 'SHOW_BY_CAMERA_LENS',
    label: 'toolbar.filters.moreMenu.lens',
    isUseful: state => selectLensOptionCount(state) > 1,
    whyUseless: 'toolbar.filters.moreMenu.sameLensTooltip',
  },
  {
    type: 'SHOW_BY_FOLDER',
    label: 'toolbar.filters.moreMenu.folder',
    isUseful: selectHasSubfolders,
    whyUseless: 'toolbar.filters.moreMenu.sourceFolderNoSubfoldersTooltip',
  },
]

const uselessKinds = (state: RootState): string =>
  kinds
    .filter(({ isUseful }) => isUseful && !isUseful(state))
    .map(({ type }) => type)
    .join()

/** Which filters the panel holds. */
export function FilterMoreMenu() {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const [isOpen, setOpen] = useState(false)
  // Counted only for those who read it: it changes while photographs are read.
  const useless = useSelector((state: RootState) => (isOpen ? uselessKinds(state) : ''))
  const types = useSelector(selectActiveFilterTypes)
  const hasPeople = useSelector((state: RootState) => selectIsPeopleFeatureVisible(state, selectActiveProjectId(state)))
  return (
    <MoreMenuButton
      label={t('toolbar.filters.manage.ariaLabel')}
      showButtonTooltip
      zIndex={menuPopupZIndex}
      popupClassName="w-56"
      onOpenChange={setOpen}
      options={kinds.map(({ type, label, whyUseless }) => {
        const disabled = useless.includes(type)
        return (
          (type !== 'SHOW_BY_PERSON' || hasPeople) && {
            type: 'checkbox',
            isSelected: !disabled && types.includes(type),
            disabled,
            tooltipText: disabled && whyUseless ? t(whyUseless) : undefined,
            onClick: () => toggleKind(store, type),
            content: t(label),
          }
        )
      })}
    />
  )
}

/** A filter that leaves the panel hides nothing any more: one slot serves the verdicts of both kinds. */
export function toggleKind(store: Pick<AppStore, 'getState' | 'dispatch'>, filter: FilterType): void {
  const state = store.getState()
  const projectId = selectActiveProjectId(state)
  if (!projectId) return
  if (!selectActiveFilterTypes(state).includes(filter)) {
    store.dispatch(addActiveFilterType({ projectId, filter }))
    return
  }
  const served: FilterType[] = filter === 'SHOW_BY_FIRST_PASS_RESULT' ? [filter, 'SHOW_BY_FIRST_PASS_PLUS'] : [filter]
  for (const filterType of served) if (state.images.filters[filterType]) store.dispatch(filterCleared({ filterType }))
  store.dispatch(removeActiveFilterType({ projectId, filter }))
}
