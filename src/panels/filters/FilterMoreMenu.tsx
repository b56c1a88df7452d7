import { useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import type { AppStore, RootState } from '../../core/store.ts'
import { filterCleared } from '../../images/images.ts'
import type { FilterType } from '../../images/model/filter.ts'
import { selectActiveFilterTypes, selectActiveProjectId } from '../../projects/select.ts'
import { addActiveFilterType, removeActiveFilterType } from '../../projects/state.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { menuPopupZIndex } from '../../ui/menus/MenuPopup.tsx'
import { MoreMenuButton } from '../../ui/menus/MoreMenuButton.tsx'
import { filterSlots, kindsServedBy, selectOfferedSlots } from './slots.ts'

const uselessSlots = (state: RootState): string =>
  filterSlots
    .filter(({ isUseful }) => isUseful && !isUseful(state))
    .map(({ type }) => type)
    .join()

/** The menu that chooses which filters the panel shows. */
export function FilterMoreMenu() {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const [isOpen, setOpen] = useState(false)
  // Only counted while the menu is open, because it changes while photographs are read.
  const useless = useSelector((state: RootState) => (isOpen ? uselessSlots(state) : ''))
  const types = useSelector(selectActiveFilterTypes)
  const offered = useSelector(selectOfferedSlots)
  return (
    <MoreMenuButton
      label={t('toolbar.filters.manage.ariaLabel')}
      showButtonTooltip
      zIndex={menuPopupZIndex}
      popupClassName="w-56"
      onOpenChange={setOpen}
      options={filterSlots.map(({ type, label, whyUseless }) => {
        const disabled = useless.includes(type)
        return (
          offered.includes(type) && {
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

/** Adds a filter to the panel or removes it. A removed filter no longer hides photographs. */
function toggleKind(store: Pick<AppStore, 'getState' | 'dispatch'>, filter: FilterType): void {
  const state = store.getState()
  const projectId = selectActiveProjectId(state)
  if (!projectId) return
  if (!selectActiveFilterTypes(state).includes(filter)) {
    store.dispatch(addActiveFilterType({ projectId, filter }))
    return
  }
  for (const filterType of kindsServedBy(filter))
    if (state.images.filters[filterType]) store.dispatch(filterCleared({ filterType }))
  store.dispatch(removeActiveFilterType({ projectId, filter }))
}
