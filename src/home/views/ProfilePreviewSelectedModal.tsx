import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/told.ts'
import { appHistory } from '../../core/appHistory.ts'
import { routes } from '../../core/routes.ts'
import type { RootState } from '../../core/store.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { selectProfileById } from '../../styles/profiles.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { ArrowIcon } from '../../ui/icons/commonIcons.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { DialogTitle } from '../../ui/modal/DialogTitle.tsx'
import { ModalCloseButton } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import own from '../../ui/pictures/presets.svg'
import rainbow from '../../ui/pictures/rainbow-bg.webp'
import cull from '../../ui/pictures/scenes-view.svg'
import ship from '../../ui/pictures/ship.svg'
import { openDraftProject } from '../tabs/open.ts'

const trigger = 'profile_preview_cta'

/** Tells how photographs come to be edited in a preset, and leads to a shoot. */
export function ProfilePreviewSelectedModal({ profile }: { profile: { id: string; name: string } }) {
  const hideModal = useHideModal()
  const style = useSelector((state: RootState) => selectProfileById(state, profile.id))
  const isOwn = style?.author === 'user'
  return (
    <div
      className="relative flex flex-col items-center gap-10 overflow-y-auto rounded-sm bg-center bg-cover bg-tui p-15 text-arcticFox"
      style={{ backgroundImage: `linear-gradient(rgb(29 22 36 / 75%), rgb(29 22 36 / 75%)), url("${rainbow}")` }}
    >
      <ModalCloseButton onClick={hideModal} className="absolute top-4 right-4 text-arcticFox" />
      <DialogTitle className="text-center font-light text-38">
        {isOwn ? (
          <Message id="profiles.previewSelectedModal.title.user" values={{ profileName: profile.name }} />
        ) : (
          <Message
            id="profiles.previewSelectedModal.title.artist"
            values={{ profileName: profile.name, artistName: style?.artistName ?? 'null' }}
          />
        )}
      </DialogTitle>
      <ol className="flex items-start gap-15">
        <Step picture={cull} title={<Message id="profiles.editWith.step1.title" />} hasNext>
          <Message id="profiles.editWith.step1.description" />
        </Step>
        <Step picture={ship} title={<Message id="profiles.editWith.step2.title" />} hasNext>
          <Message id="profiles.editWith.step2.description" />
        </Step>
        <Step picture={own} title={<Message id={`profiles.editWith.step3.title${isOwn ? '.user' : ''}`} />}>
          <Message id={`profiles.editWith.step3.description${isOwn ? '.user' : ''}`} />
        </Step>
      </ol>
      <div className="flex gap-4">
        <Button
          variant="edit-primary"
          onClick={() => {
            openDraftProject({ trigger })
            track('create_new_project_from_profile_preview', { style_id: profile.id })
            hideModal()
          }}
        >
          <Message id="profiles.editWith.createNewProjectCTA" />
        </Button>
        <Button
          variant="edit-secondary"
          onClick={() => {
            tabManager.blur({ trigger })
            appHistory.push(routes.projectsHome)
            track('view_existing_projects_from_profile_preview', { style_id: profile.id })
            hideModal()
          }}
        >
          <Message id="profiles.editWith.viewExistingProjectsCTA" />
        </Button>
      </div>
    </div>
  )
}

interface StepProps {
  picture: string
  title: ReactNode
  hasNext?: boolean
  children: ReactNode
}

const Step = ({ picture, title, hasNext, children }: StepProps) => (
  <li className="relative flex w-[250px] flex-col items-center gap-3 text-center">
    <img src={picture} alt="" className="size-[200px] rounded-full border-2 border-arcticFox/60 object-cover" />
    {hasNext && <ArrowIcon className="absolute top-[97px] -right-[41px]" />}
    <h3 className="font-light text-22">{title}</h3>
    <p className="text-14 leading-5">{children}</p>
  </li>
)
