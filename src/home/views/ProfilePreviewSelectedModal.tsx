/*
 * Shows the steps for editing with a chosen preset over a darkened picture, and offers two ways
 * on: a new draft project or the list of existing ones. The caller supplies just an id and a name,
 * and the author details are looked up in the store. Both ways record an event and then hide the
 * modal.
 */
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { appHistory } from '../../core/appHistory.ts'
import { routes } from '../../core/routes.ts'
import type { RootState } from '../../core/store.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { selectProfileById } from '../../styles/profiles.ts'
import { EditWithStyleSteps } from '../../styles/views/EditWithStyleSteps.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { DialogTitle } from '../../ui/modal/DialogTitle.tsx'
import { ModalCloseButton } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import profilePreviewSelectedBackground from '../../ui/pictures/rainbow-bg.webp'
import { openDraftProject } from '../tabs/open.ts'

/**
 * Both ways on name the same trigger, so opening the draft and leaving the active tab can be
 * traced back to this dialog.
 */
const trigger = 'profile_preview_cta'

/** Explains how to edit photographs with a preset, and leads to a shoot. */
export function ProfilePreviewSelectedModal({ profile }: { profile: { id: string; name: string } }) {
  const hideModal = useHideModal()
  // May find nothing for this id. The title then uses the artist wording, since only the author
  // "user" selects the other one, and artistName becomes the text "null" so that the message still
  // receives a string.
  const style = useSelector((state: RootState) => selectProfileById(state, profile.id))
  const values = { profileName: profile.name, artistName: style?.artistName ?? 'null' }
  return (
    <div
      className="relative overflow-y-auto rounded-sm bg-center bg-cover bg-tui p-15 text-arcticFox"
      style={{
        backgroundImage: `linear-gradient(rgb(29 22 36 / 75%), rgb(29 22 36 / 75%)), url("${profilePreviewSelectedBackground}")`,
      }}
    >
      <ModalCloseButton onClick={hideModal} className="absolute top-4 right-4 text-arcticFox" />
      <EditWithStyleSteps
        title={
          <DialogTitle className="text-center font-light text-38">
            {style?.author === 'user' ? (
              <Message id="profiles.previewSelectedModal.title.user" values={values} />
            ) : (
              <Message id="profiles.previewSelectedModal.title.artist" values={values} />
            )}
          </DialogTitle>
        }
        author={style?.author}
        onCreateNewProject={() => {
          // The draft gets neither files nor the profile here, only the trigger.
          openDraftProject({ trigger })
          track('create_new_project_from_profile_preview', { style_id: profile.id })
          hideModal()
        }}
        onViewExistingProjects={() => {
          // Going to the project list takes two steps: the active tab is left, then the route
          // changes. Pushing the route alone would skip the tab manager.
          tabManager.blur({ trigger })
          appHistory.push(routes.projectsHome)
          track('view_existing_projects_from_profile_preview', { style_id: profile.id })
          hideModal()
        }}
      />
    </div>
  )
}
