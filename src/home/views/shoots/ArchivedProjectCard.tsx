/*
 * Shows an archived project as a card that can be restored or deleted. The project is read from
 * the store by its id, while the selection belongs to the list, which receives the clicks. A
 * double click restores the project, as does the menu entry for a single one. With several
 * projects selected, the menu offers just their joint deletion.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import type { Project } from '../../../projects/model/project.ts'
import { selectProjectById } from '../../../projects/select.ts'
import { type BoxPress, EntityBox } from '../../../ui/home/EntityBox.tsx'
import { DateText } from '../../../ui/locales/DateText.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { ContextMenuItem, ContextMenuSeparator } from '../../../ui/menus/ContextMenu.tsx'
import { restoreProjectFromArchive } from '../../archive.ts'
import { requestDeletion } from '../../deletion.ts'
import { CardFooter, contextMenuClass, Dot } from './ProjectCard.tsx'
import { projectsOf } from './useProjectListBehaviour.ts'

interface ArchivedProjectCardProps {
  projectId: string
  /**
   * The ids of the whole selection, not just of this card; their number decides which menu is
   * shown.
   */
  selectedProjects: readonly string[]
  projectClickHandler: (event: BoxPress, id: string) => void
  isSelected: boolean
}

export function ArchivedProjectCard(props: ArchivedProjectCardProps) {
  const { projectId, selectedProjects, projectClickHandler, isSelected } = props
  const project = useSelector((state: RootState) => selectProjectById(state, projectId))
  // The id can outlast its project, for example when the list has not yet caught up with a
  // deletion. The card then renders nothing.
  if (!project) return null
  // CardFooter puts this id on the name, and the box refers to it as its label. The project id in
  // it keeps the names of different cards apart.
  const nameId = `project_${projectId}_name`
  return (
    <EntityBox
      role="listitem"
      aria-labelledby={nameId}
      testId={`archived-box-${projectId}`}
      isSelected={isSelected}
      onClick={event => projectClickHandler(event, projectId)}
      onDoubleClick={() => restoreProjectFromArchive(project)}
      contextMenu={<ArchivedProjectMenu selectedProjects={selectedProjects} project={project} />}
      contextMenuClassName={contextMenuClass(projectId)}
      className="flex flex-col justify-center bg-ballBearing"
    >
      <CardFooter
        line={
          <>
            <span className="uppercase">
              <DateText value={Date.parse(project.createdAt)} format="descriptiveDatetime" />
            </span>
            <Dot />
            <Message id="projects.status.archived" />
          </>
        }
        nameId={nameId}
        name={project.name}
      />
    </EntityBox>
  )
}

interface ArchivedProjectMenuProps {
  selectedProjects: readonly string[]
  project: Project
}

function ArchivedProjectMenu({ selectedProjects, project }: ArchivedProjectMenuProps) {
  const count = selectedProjects.length
  // With three ids selected, count is 3 and the single entry asks to delete those three, whichever
  // card the menu was opened on. With none or one, the menu below acts on the project of this card
  // and ignores the selection.
  if (count > 1)
    return (
      <ContextMenuItem
        testId={`project-box-options-delete-multiple-${project.id}`}
        isDangerous
        onClick={() => requestDeletion(projectsOf(selectedProjects))}
      >
        <Message id="projects.home.toolbar.deleteCount" values={{ count }} />
      </ContextMenuItem>
    )
  // Deletion takes a list in both menus, so the single project is wrapped in an array. Restoring
  // takes one project, and is offered here alone.
  return (
    <>
      <ContextMenuItem
        testId={`project-box-options-restore-${project.id}`}
        onClick={() => restoreProjectFromArchive(project)}
      >
        <Message id="projects.home.boxContextMenu.restore" />
      </ContextMenuItem>
      <ContextMenuSeparator />
      <ContextMenuItem
        testId={`project-box-options-delete-${project.id}`}
        isDangerous
        onClick={() => requestDeletion([project])}
      >
        <Message id="projects.home.toolbar.delete" />
      </ContextMenuItem>
    </>
  )
}
