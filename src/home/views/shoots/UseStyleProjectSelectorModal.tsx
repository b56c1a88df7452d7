/*
 * Offers the available projects in a grid, with a box for a new one in front, and opens the chosen
 * one with the given preset. An existing project gets the preset through an action that waits for
 * the project to open; a draft gets it directly as an option. Both ways record an event and hide
 * the modal before anything opens.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { appStore, type RootState } from '../../../core/store.ts'
import { postOpenActions } from '../../../projects/postOpenActions.ts'
import { selectDiscoveredAvailableProjects } from '../../../projects/select.ts'
import { selectProfileById } from '../../../styles/profiles.ts'
import { CardGrid } from '../../../ui/home/CardGrid.tsx'
import { ScrollArea } from '../../../ui/home/HomeLayout.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalHeader } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { openDraftProject, openProjectTab } from '../../tabs/open.ts'
import { ProjectCard } from './ProjectCard.tsx'
import { NewProjectBox } from './ProjectGrid.tsx'

/** Asks in which shoot to use a preset. That shoot opens with the ship form and the preset selected. */
export function UseStyleProjectSelectorModal({ profile }: { profile: { id: string; name: string } }) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  // Kept in state and not in a ref, because setting it renders again and so hands the element to
  // ScrollArea after mounting.
  const [scrollArea, setScrollArea] = useState<HTMLElement | null>(null)
  const projects = useSelector((state: RootState) => selectDiscoveredAvailableProjects(state))
  const keys = ['new', ...projects.map(({ id }) => id)]
  const trigger = 'style_preview_use_this_style'
  // Looks the profile up in the store at the moment of the choice. The profile prop supplies only
  // the id and the name for the title.
  const style = () => selectProfileById(appStore.getState(), profile.id)

  function choose(projectId: string) {
    track('style_project_modal_open_project', { styleId: profile.id, projectId })
    const wish = { trigger: 'use_this_style_button', profile: style() }
    // Registered before the tab is opened below, so that the action is already waiting when the
    // project opens.
    postOpenActions.add(projectId, 'onAfterOpen', 'open-ship-modal', wish)
    hideModal()
    openProjectTab(projectId, { trigger })
  }
  function begin() {
    track('style_project_modal_create_project', { styleId: profile.id })
    hideModal()
    // A draft has no project id here under which an action could be registered, so the profile
    // travels with the call.
    openDraftProject({ trigger, profile: style() })
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the cards have the keyboard
    <div
      data-testid="use-style-project-selector"
      onKeyDown={({ key, target }) => {
        // Key presses bubble up from the cards. Only an element with its own data-project
        // attribute counts, so Enter on the new project box or in the header is ignored here.
        const { project } = (target as HTMLElement).dataset
        if (key === 'Enter' && project) choose(project)
      }}
      className="flex h-[calc(100vh-70px)] w-[calc(100vw-70px)] flex-col rounded-sm bg-caspar text-gumboot dark:bg-tui dark:text-arcticFox"
    >
      <ModalHeader title={<Message id="profiles.useStyleModal.title" values={{ profileName: profile.name }} />} />
      <div ref={setScrollArea} className="flex min-h-0 grow flex-col overflow-y-auto">
        <ScrollArea value={scrollArea}>
          <CardGrid
            name="use-style"
            keys={keys}
            height={267}
            label={t('projects.home.header')}
            testId="use-style-projects"
            card={index => {
              const id = keys[index]!
              if (id === 'new') return <NewProjectBox onClick={begin} />
              // Nothing can be selected in this grid, so a plain click chooses the project at
              // once. The handler also receives context menu events, which must not open anything.
              return (
                <ProjectCard
                  projectId={id}
                  isSelected={false}
                  openProject={choose}
                  projectClickHandler={({ type }) => type !== 'contextmenu' && choose(id)}
                />
              )
            }}
          />
        </ScrollArea>
      </div>
    </div>
  )
}
