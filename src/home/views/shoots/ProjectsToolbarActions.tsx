/*
 * Shows the toolbar buttons that act on the selected projects, and nothing when none is selected.
 * The tab decides between archiving and restoring, and the size of the selection decides which
 * buttons appear at all. Deletion is offered in both cases. Actions get either the selected ids or
 * the project objects that projectsOf finds for them.
 */
import { ArchiveRestore, Trash2 } from 'lucide-react'
import { HomeToolbarAction } from '../../../ui/home/HomeToolbarAction.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import type { DropdownItems } from '../../../ui/menus/dropdownItems.tsx'
import { MoreMenuButton } from '../../../ui/menus/MoreMenuButton.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { archiveProjects, restoreProjectFromArchive } from '../../archive.ts'
import { requestDeletion } from '../../deletion.ts'
import { openProjectTab } from '../../tabs/open.ts'
import { projectsOf } from './useProjectListBehaviour.ts'

interface ProjectsToolbarActionsProps {
  selectedProjects: readonly string[]
  /**
   * Only 'archived' is told apart; every other value gets the buttons for projects outside the
   * archive.
   */
  projectTabType: string
}

/** The buttons for the selected projects. */
export function ProjectsToolbarActions({ selectedProjects, projectTabType }: ProjectsToolbarActionsProps) {
  const { t } = useTranslation()
  const count = selectedProjects.length
  // Comes after the translation hook, because React needs the same hooks to run on every render,
  // whether or not something is selected.
  if (!count) return null
  const isArchive = projectTabType === 'archived'
  // Undefined if no project is found for the ids, which is why the restore button checks it
  // besides the count. Restoring takes one project object, so the button is missing when two or
  // more are selected.
  const [first] = projectsOf(selectedProjects)
  return (
    <div className="flex items-center gap-1 px-3">
      {!isArchive && (
        <HomeToolbarAction
          testId="project-toolbar-archive"
          text={t('projects.home.toolbar.archive')}
          icon={<ArchiveIcon />}
          onClick={() => archiveProjects({ projectIds: selectedProjects })}
        />
      )}
      {isArchive && count === 1 && first && (
        <HomeToolbarAction
          testId="project-toolbar-restore"
          text={t('projects.home.toolbar.restore')}
          icon={<ArchiveRestore size={18} strokeWidth={1.5} aria-hidden />}
          onClick={() => restoreProjectFromArchive(first)}
        />
      )}
      <HomeToolbarAction
        testId="project-toolbar-delete"
        text={
          count > 1
            ? t({ id: 'projects.home.toolbar.deleteCount', values: { count } })
            : t('projects.home.toolbar.delete')
        }
        icon={<Trash2 size={18} strokeWidth={1.5} aria-hidden />}
        onClick={() => requestDeletion(projectsOf(selectedProjects))}
      />
      {!isArchive && <ProjectsToolbarMoreButton selectedProjects={selectedProjects} />}
    </div>
  )
}

/**
 * The menu is for exactly one project. Its options are built before the length is checked because
 * the function that builds them calls hooks, which must not be skipped on some renders.
 */
function ProjectsToolbarMoreButton({ selectedProjects }: { selectedProjects: readonly string[] }) {
  const options = useProjectToolbarMoreMenu(selectedProjects)
  if (selectedProjects.length !== 1) return null
  return (
    <MoreMenuButton testId="project-toolbar-more-button" alwaysFilledIcon buttonClassName="w-9" options={options} />
  )
}

/**
 * Gives an empty list when the selection yields no project. With several selected it still builds
 * entries for the first one, and the caller then discards them.
 */
function useProjectToolbarMoreMenu(selectedProjects: readonly string[]): DropdownItems {
  const { t } = useTranslation()
  const showModal = useShowModal()
  const [project] = projectsOf(selectedProjects)
  if (!project) return []
  return [
    {
      type: 'item',
      testId: 'project-toolbar-more-option-open',
      content: t('projects.home.toolbarMoreMenu.open'),
      onClick: () => openProjectTab(project.id, { trigger: 'entity_list_toolbar' }),
    },
    {
      type: 'item',
      testId: 'project-toolbar-more-option-rename',
      content: t('projects.home.toolbarMoreMenu.rename'),
      // The modal gets the project object read during this render, not just its id.
      onClick: () => showModal({ type: 'rename-project', project }),
    },
  ]
}

/** An icon of a tray with an arrow pointing into it. */
const ArchiveIcon = () => (
  <svg
    width="16"
    height="18"
    viewBox="0 0 16 18"
    fill="none"
    stroke="currentColor"
    strokeWidth="1.4"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d="M8 1v8.5M4.8 6.6 8 9.8l3.2-3.2M1 11.5v4A1.5 1.5 0 0 0 2.5 17h11a1.5 1.5 0 0 0 1.5-1.5v-4h-3.6l-1.2 2H5.8l-1.2-2Z" />
  </svg>
)
