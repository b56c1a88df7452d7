/*
 * Lays out the cards of one home page tab in a grid that asks for each card by its index. A list
 * of keys links the two: a key is either a project id or the word 'new', which stands for the box
 * that creates a project. For an ordinary project the store then decides between the normal card
 * and the one for an unfinished copy. Selection state comes from the caller's list behaviour and
 * is handed on to the cards.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectUnfinishedIngestionOfProject } from '../../../projects/select.ts'
import { CardGrid } from '../../../ui/home/CardGrid.tsx'
import { EntityBox } from '../../../ui/home/EntityBox.tsx'
import { NewBoxPlusIcon } from '../../../ui/home/NewBoxPlusIcon.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { openDraftProject, openProjectTab } from '../../tabs/open.ts'
import { ArchivedProjectCard } from './ArchivedProjectCard.tsx'
import { IncompleteIngestionCard } from './IncompleteIngestionCard.tsx'
import { ProjectCard } from './ProjectCard.tsx'
import type { useProjectListBehaviour } from './useProjectListBehaviour.ts'

interface ProjectGridProps extends ReturnType<typeof useProjectListBehaviour> {
  projectTabType: string
  sortedProjects: readonly string[]
}

/** The shoots of one tab, after the box that creates a new one. */
export function ProjectGrid({ projectTabType, sortedProjects, ...list }: ProjectGridProps) {
  const { t } = useTranslation()
  const { selectedProjects, isProjectSelected, projectClickHandler } = list
  const isArchive = projectTabType === 'archived'
  // Outside the archive the box takes index 0, so the first project is at index 1. In the archive
  // there is no box and index 0 is the first project.
  const keys = isArchive ? sortedProjects : ['new', ...sortedProjects]
  return (
    <CardGrid
      key={projectTabType}
      name={projectTabType}
      keys={keys}
      height={isArchive ? 92 : 267}
      label={t('projects.home.header')}
      testId="project-page-grid"
      onClick={list.clearSelectedProjects}
      card={index => {
        // Relies on the grid asking only for indexes within keys.
        const id = keys[index]!
        if (id === 'new') return <NewProjectBox onClick={() => openDraftProject({ trigger: 'entity_list_click' })} />
        const props = { projectId: id, selectedProjects, projectClickHandler, isSelected: isProjectSelected(id) }
        return isArchive ? <ArchivedProjectCard {...props} /> : <EntryCard {...props} />
      }}
    />
  )
}

type EntryCardProps = Omit<Parameters<typeof ProjectCard>[0], 'openProject'>

/** The card of a project, or of the copy that fills it. */
function EntryCard(props: EntryCardProps) {
  // Read per card, so the card changes by itself: once the selector finds no unfinished copy, the
  // normal project card takes its place. The key on the copy's card gives a different ingestion a
  // fresh card with no leftover state.
  const ingestion = useSelector((state: RootState) => selectUnfinishedIngestionOfProject(state, props.projectId))
  if (ingestion) return <IncompleteIngestionCard key={ingestion.id} incompleteIngestion={ingestion} />
  return <ProjectCard {...props} openProject={id => openProjectTab(id, { trigger: 'entity_list_click' })} />
}

export function NewProjectBox({ onClick }: { onClick: () => void }) {
  return (
    <EntityBox role="listitem" noBorder>
      <button
        type="button"
        data-testid="create-new-project"
        onClick={event => {
          // The grid clears the selection on any click that reaches it. Stopping the event here
          // keeps a click on the box from doing that.
          event.stopPropagation()
          onClick()
        }}
        className="flex size-full flex-col items-center justify-center gap-3 bg-pukeko px-8 text-center text-white -outline-offset-6 outline-white"
      >
        <b className="font-semibold text-19">
          <Message id="projects.home.newBox.header" />
        </b>
        <span className="mb-2 text-13 leading-5">
          <Message id="projects.home.newBox.description" />
        </span>
        <NewBoxPlusIcon />
      </button>
    </EntityBox>
  )
}
