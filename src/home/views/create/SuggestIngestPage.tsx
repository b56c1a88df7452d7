/*
 * Offers to copy the photographs from the card instead of working on it directly. Both ways of
 * declining run workFromCard, which starts the creation again with a flag that skips this
 * suggestion; one of them also stores a lasting choice. Accepting runs ingest, which either opens
 * the quick ingest dialog and cancels the creation in progress, or opens a draft project for the
 * card. The choice is tracked before its action starts.
 */
import { getDriveInfo } from '../../../clients/engine/drives.ts'
import { isFeatureEnabled } from '../../../clients/flags/flags.ts'
import { volumeRootOfPath } from '../../../core/fileNames.ts'
import { appStore } from '../../../core/store.ts'
import { skipIngestSuggestionForMemoryCard } from '../../../projects/creation.ts'
import { cancelProjectCreation } from '../../../projects/state.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import copyCard from '../../../ui/pictures/copy-sd-card.svg'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { createProjectFromDrop, trackAddAssets, trackProjectCreation } from '../../create/createProject.ts'
import { openDraftProject } from '../../tabs/open.ts'
import { CreationTitle, useCreateProjectParams } from './NewProjectPage.tsx'

/** Shown when the chosen folder is on a memory card. */
export function SuggestIngestPage() {
  const params = useCreateProjectParams()
  const showModal = useShowModal()
  useRunOnce(() => trackProjectCreation('project_creation_ingest_instead'))
  const trackChoice = (choice: string) => trackProjectCreation('project_creation_ingest_instead_choice', { choice })

  // Does nothing without a path. The flag is added to a copy of the parameters, so it holds for
  // this one call.
  const workFromCard = () =>
    params.path && void createProjectFromDrop([params.path], { ...params, skipIngestionSuggestionOnce: true })

  async function ingest(path = '') {
    trackAddAssets('ingest_from_link_new_source')
    trackChoice('ingest')
    // The quick way needs both the flag and a path. Otherwise a draft opens with the path itself
    // as its mount point, less one trailing slash: "/Volumes/CARD/" becomes "/Volumes/CARD", and a
    // missing path stays an empty string.
    if (isFeatureEnabled('quickIngest') && path) {
      const [card] = (await getDriveInfo(path)) ?? []
      // The first drive is used. If there is none, or its mount point is empty, the root is worked
      // out from the path instead.
      const mountPoint = card?.mountPoint || volumeRootOfPath(path)
      // The dialog is given its own mountPoint, so the creation flow behind it can be ended right
      // after.
      showModal({ type: 'quick-ingest-prompt', mountPoint, entrypoint: 'manual_ingest' })
      tabManager.blur({ trigger: 'back_button_during_project_creation' })
      appStore.dispatch(cancelProjectCreation())
    } else openDraftProject({ trigger: 'ingest_cta_new_project_from_sd', mountPoint: path.replace(/\/$/, '') })
  }

  return (
    <>
      <img src={copyCard} alt="" className="mb-8 size-24" />
      <CreationTitle>
        <Message id="projects.suggestIngest.heading" />
      </CreationTitle>
      <p className="mt-5 max-w-150 text-15 leading-6">
        <Message id="projects.suggestIngest.description" />
      </p>
      <div className="mt-10 flex flex-wrap justify-center gap-3">
        <Button
          variant="secondary"
          onClick={() => {
            trackChoice('not_this_time')
            workFromCard()
          }}
        >
          <Message id="projects.suggestIngest.notThisTime" />
        </Button>
        <Button onClick={() => ingest(params.path)}>
          <Message id="projects.suggestIngest.copyFilesAndCreateProject" />
        </Button>
      </div>
      <LinkButton
        className="mt-8 text-13 hover:text-pukeko"
        onClick={() => {
          trackChoice('never')
          // Set in addition to the flag that workFromCard passes, since that flag covers a single
          // call.
          skipIngestSuggestionForMemoryCard.set(true)
          workFromCard()
        }}
      >
        <Message id="projects.suggestIngest.skipAndDontAskMeAgain" />
      </LinkButton>
    </>
  )
}
