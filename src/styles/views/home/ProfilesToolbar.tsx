/*
 * Turns the current selection into buttons and a menu. Preview, modify, open and rename need
 * exactly one selected preset, while deletion also accepts several. Actions that change a preset
 * are further limited to the user's own. Training manually does not depend on the selection, so
 * the menu can appear with nothing selected.
 */
import { Eye, Trash2 } from 'lucide-react'
import { HomeToolbarAction } from '../../../ui/home/HomeToolbarAction.tsx'
import { ModifyStyleIcon } from '../../../ui/icons/commonIcons.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import type { DropdownItem } from '../../../ui/menus/dropdownItems.tsx'
import { MoreMenuButton } from '../../../ui/menus/MoreMenuButton.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { requestProfileDeletion } from '../../deletion.ts'
import { openProfile, openProfileModification, openStylePreviews } from '../../previews.ts'
import type { Profile } from '../../profiles.ts'
import { startStyleCreation, useManualTrainingPlaces, useTraining } from '../../training.ts'

/**
 * Tells the opening actions where they were started. The creation in the menu passes a value of
 * its own.
 */
const TRIGGER = 'entity_list_toolbar'

/** Offers actions for the selected presets. */
export function ProfilesToolbar({ selectedProfiles }: { selectedProfiles: readonly Profile[] }) {
  const { t } = useTranslation()
  const canTrain = !!useTraining()
  const selectedCount = selectedProfiles.length
  // Undefined for an empty selection as well as for several presets, which hides whatever needs a
  // single one.
  const one = selectedCount === 1 ? selectedProfiles[0] : undefined
  // `every` is true for an empty list, so without the count the delete button would appear with
  // nothing selected. A single preset by another author hides it for the whole selection.
  const areOwn = selectedCount > 0 && selectedProfiles.every(({ author }) => author === 'user')
  // A preset of the user's in any other status can be deleted but not modified.
  const isModifiable = areOwn && (one?.status === 'failed' || one?.status === 'complete')
  return (
    <div className="flex items-center gap-1 px-3">
      {one?.hasModel && (
        <HomeToolbarAction
          testId="project-toolbar-preview"
          text={t('profiles.actionsToolbar.preview.tooltip')}
          icon={<Eye size={18} strokeWidth={1.5} aria-hidden />}
          onClick={() => openStylePreviews(one.id, TRIGGER)}
        />
      )}
      {canTrain && one && isModifiable && (
        <HomeToolbarAction
          testId="project-toolbar-modify"
          text={t('profiles.actionsToolbar.modify.tooltip')}
          icon={<ModifyStyleIcon />}
          onClick={() => openProfileModification(one, TRIGGER)}
        />
      )}
      {areOwn && (
        <HomeToolbarAction
          testId="project-toolbar-delete"
          text={t({ id: 'profiles.actionsToolbar.delete.tooltip', values: { selectedCount } })}
          icon={<Trash2 size={18} strokeWidth={1.5} aria-hidden />}
          onClick={() => void requestProfileDeletion(selectedProfiles)}
        />
      )}
      <ProfilesToolbarMoreMenu selectedProfile={one} />
    </div>
  )
}

function ProfilesToolbarMoreMenu({ selectedProfile }: { selectedProfile: Profile | undefined }) {
  const { t } = useTranslation()
  const showModal = useShowModal()
  const { profilesHome: showTrainManually } = useManualTrainingPlaces()
  const options: DropdownItem[] = []
  // Opening is offered whoever the author is, renaming below only for the user's own presets.
  if (selectedProfile)
    options.push({
      type: 'item',
      testId: 'profile-toolbar-more-option-open',
      content: t('profiles.home.toolbarMoreMenu.open'),
      onClick: () => openProfile(selectedProfile, TRIGGER),
    })
  if (selectedProfile?.author === 'user')
    options.push({
      type: 'item',
      testId: 'profile-toolbar-more-option-rename',
      content: t('profiles.home.toolbarMoreMenu.rename'),
      onClick: () => showModal({ type: 'rename-profile', profile: selectedProfile }),
    })
  // The divider needs an entry on both sides, so it is added only between the preset's actions and
  // the manual training.
  if (options.length && showTrainManually) options.push({ type: 'divider' })
  if (showTrainManually)
    options.push({
      type: 'item',
      testId: 'profiles-toolbar-menu-train-manually',
      content: t('toolbar.miniApcPill.menu.trainPresetManually'),
      onClick: () => startStyleCreation({ trigger: 'profiles_toolbar_menu_train_manually_clicked', forceManual: true }),
    })
  // An empty menu gets no button. This return has to stay below the hooks, which must run on every
  // render.
  if (!options.length) return null
  return (
    <MoreMenuButton testId="profiles-toolbar-menu-button" alwaysFilledIcon buttonClassName="w-9" options={options} />
  )
}
