/*
 * Connects one preset to its box in the grid: it fetches the covers, opens the preset and builds
 * the context menu. The menu depends on the authors and on the size of the selection. Several
 * selected presets can be opened or deleted together; otherwise the entries act on the preset of
 * the box.
 */
import type { BoxPress } from '../../../ui/home/EntityBox.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { ContextMenuItem, ContextMenuSeparator } from '../../../ui/menus/ContextMenu.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { authorPictureUrl, useCoverUrls } from '../../covers.ts'
import { requestProfileDeletion } from '../../deletion.ts'
import { openProfile, openProfileModification, openProfileTab, openStylePreviews } from '../../previews.ts'
import type { Profile } from '../../profiles.ts'
import { useTraining } from '../../training.ts'
import { BeforeAfterSlider } from '../BeforeAfterSlider.tsx'
import { ProfileCardCaption } from '../ProfileMeta.tsx'
import { BoxMenuPreviewItem, ProfileBoxCard } from './ProfileBoxCard.tsx'

interface ProfileBoxProps {
  profile: Profile
  /** In the order in which the page shows them. */
  selectedProfiles: readonly Profile[]
  isSelected: boolean
  clickHandler: (event: BoxPress, styleId: string) => void
}

/** Shows one preset on the page of all presets. */
export function ProfileBox({ profile, selectedProfiles, isSelected, clickHandler }: ProfileBoxProps) {
  // Undefined until there is an answer. The box then gets an empty list and counts as still
  // loading, whereas an empty answer counts as loaded.
  const urls = useCoverUrls(profile)
  return (
    <ProfileBoxCard
      profile={profile}
      isSelected={isSelected}
      isAvailable
      clickHandler={clickHandler}
      onOpen={() => openProfile(profile, 'entity_list_click')}
      contextMenu={<ProfileBoxContextMenu profile={profile} selectedProfiles={selectedProfiles} />}
      coverUrls={urls ?? []}
      isImagesLoaded={!!urls}
      avatarUrl={authorPictureUrl(profile.id)}
      comparison={pictures => <BeforeAfterSlider {...pictures} />}
      footer={<ProfileCardCaption profile={profile} />}
    />
  )
}

/**
 * Tells the opening functions that the request came from this menu.
 */
const TRIGGER = 'entity_list_context_menu'

/** Acts on the preset of the box, or on all selected ones. */
function ProfileBoxContextMenu({ profile, selectedProfiles }: Pick<ProfileBoxProps, 'profile' | 'selectedProfiles'>) {
  const showModal = useShowModal()
  const canTrain = !!useTraining()
  const { id, status } = profile
  const selectedCount = selectedProfiles.length
  const preview = <BoxMenuPreviewItem profile={profile} openPreview={openStylePreviews} />
  // One preset by another author, in the box or in the selection, reduces the menu to the preview.
  // With two own presets and one by an artist selected, neither renaming nor deleting is offered.
  if ([profile, ...selectedProfiles].some(({ author }) => author !== 'user')) return preview

  // Counts of 0 and 1 fall through to the single menu, which uses the preset of the box and not
  // the selection.
  if (selectedCount > 1)
    return (
      <>
        <ContextMenuItem
          testId={`profile-box-options-open-multiple-${id}`}
          onClick={() => openSelected(selectedProfiles, canTrain)}
        >
          <Message id="profiles.home.boxContextMenu.open" values={{ selectedCount }} />
        </ContextMenuItem>
        <ContextMenuItem
          testId={`profile-box-options-delete-multiple-${id}`}
          isDangerous
          onClick={() => void requestProfileDeletion(selectedProfiles)}
        >
          <Message id="profiles.home.boxContextMenu.delete" values={{ selectedCount }} />
        </ContextMenuItem>
      </>
    )

  // Statuses such as "processing" leave the entry visible but disabled.
  const isModifiable = status === 'complete' || status === 'failed' || status === 'correcting'
  return (
    <>
      {canTrain && (
        <ContextMenuItem testId={`profile-box-options-open-${id}`} onClick={() => openProfileTab(id, TRIGGER)}>
          <Message id="profiles.home.boxContextMenu.open" values={{ selectedCount: 1 }} />
        </ContextMenuItem>
      )}
      <ContextMenuItem
        testId={`profile-box-options-rename-${id}`}
        onClick={() => showModal({ type: 'rename-profile', profile })}
      >
        <Message id="profiles.home.boxContextMenu.rename" />
      </ContextMenuItem>
      {preview}
      {canTrain && (
        <ContextMenuItem
          testId={`profile-box-options-modify-${id}`}
          disabled={!isModifiable}
          onClick={() => openProfileModification(profile, 'context_menu')}
        >
          <Message id="profiles.home.boxContextMenu.modify" />
        </ContextMenuItem>
      )}
      <ContextMenuSeparator />
      <ContextMenuItem
        testId={`profile-box-options-delete-${id}`}
        isDangerous
        onClick={() => void requestProfileDeletion([profile])}
      >
        <Message id="profiles.home.boxContextMenu.delete" values={{ selectedCount: 1 }} />
      </ContextMenuItem>
    </>
  )
}

/** Opens only one of each kind: there is one page for previews, and the builder holds one preset at a time. */
function openSelected(profiles: readonly Profile[], canTrain: boolean): void {
  // Takes the last match in page order. For A with a model, B without and C with one, it opens the
  // previews of C and the builder with B.
  const usable = profiles.findLast(({ hasModel }) => hasModel)
  const unfinished = profiles.findLast(({ hasModel }) => !hasModel)
  if (usable) openStylePreviews(usable.id, TRIGGER)
  // An unfinished preset is skipped when training is not available, just as the single menu then
  // hides its "open" entry.
  if (unfinished && canTrain) openProfileTab(unfinished.id, TRIGGER)
}
