/*
 * Offers two actions for the person in a close-up: opening the people filter and renaming. The
 * first works through the store, while the second opens a modal that gets the ids and the current
 * name. Both report to analytics, as does opening the menu. The button is transparent until the
 * tile is hovered, the focus is inside it or its menu is open.
 */
import { useDispatch, useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { personRenameSource, selectUnnamedPersonFlags } from '../../assessments/people.ts'
import { filtersOpenSet } from '../../images/images.ts'
import { selectActiveFilterTypes } from '../../projects/select.ts'
import { addActiveFilterType, setPersonFilterMenuOpen } from '../../projects/state.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { MoreMenuButton } from '../../ui/menus/MoreMenuButton.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import type { NamedPerson } from './usePersonOf.ts'

/** The context menu for the person in a close-up. */
export function CloseUpsFaceMenu({ person: { id: personId, name, projectId } }: { person: NamedPerson }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const showModal = useShowModal()
  const types = useSelector(selectActiveFilterTypes)
  // A person who is missing from the flags counts as not named automatically, so the events get
  // false and not undefined.
  const wasAutoNamed = useSelector(selectUnnamedPersonFlags).get(personId) ?? false
  const of = { project_id: projectId, person_id: personId }
  // The started and the cancelled event carry the same data, so that the two can be matched.
  const eventData = { ...of, was_auto_named: wasAutoNamed, source: personRenameSource } as const

  function openFilter(): void {
    dispatch(filtersOpenSet(true))
    // The filter type is added only if it is not active yet, so choosing this item again does not
    // add it twice. The menu is opened in either case.
    if (!types.includes('SHOW_BY_PERSON')) dispatch(addActiveFilterType({ projectId, filter: 'SHOW_BY_PERSON' }))
    dispatch(setPersonFilterMenuOpen({ isOpen: true }))
    track('close_ups_open_people_filter', of)
  }
  function rename(): void {
    track('person_rename_started', eventData)
    const onClose = () => track('person_rename_cancelled', eventData)
    showModal({ type: 'rename-person', projectId, personId, currentName: name, onClose })
  }
  return (
    <div className="absolute top-1 right-1 rounded-sm bg-caspar/80 opacity-0 focus-within:opacity-100 group-hover/tile:opacity-100 has-[[aria-expanded=true]]:opacity-100 dark:bg-plagueis/80">
      <MoreMenuButton
        label={t({ id: 'closeUps.faceMenu.ariaLabel', values: { name } })}
        buttonClassName="size-6 py-0"
        onOpenChange={isOpen => isOpen && track('close_ups_face_menu_opened', of)}
        options={[
          { type: 'item', content: t('closeUps.faceMenu.openPeopleFilter'), onClick: openFilter },
          { type: 'item', content: t('closeUps.faceMenu.rename'), onClick: rename },
        ]}
      />
    </div>
  )
}
