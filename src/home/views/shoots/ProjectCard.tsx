/*
 * Shows a project as a card with its cover, shoot type, date, number of images and name. It reads
 * the project from the store by id and leaves selecting and opening to callbacks of the caller.
 * The footer, the separator and the menu class are shared with the cards for archived and
 * incomplete shoots, so a change to them affects all three.
 */
import { Unplug } from 'lucide-react'
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { truncateMiddle } from '../../../core/fileNames.ts'
import type { RootState } from '../../../core/store.ts'
import { shootTypeCategoryOf } from '../../../projects/model/shootTypes.ts'
import { selectProjectById } from '../../../projects/select.ts'
import { shootTypeIconOf, shootTypeLabelOf, TruncatedIconLabel } from '../../../projects/views/shootTypes.tsx'
import { type BoxPress, EntityBox } from '../../../ui/home/EntityBox.tsx'
import { DateText } from '../../../ui/locales/DateText.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { ProjectCardContextMenu } from './ProjectCardContextMenu.tsx'
import { ProjectCover } from './ProjectCover.tsx'

interface ProjectCardProps {
  projectId: string
  /** The ids of all selected projects, on which the menu acts. */
  selectedProjects?: readonly string[]
  /**
   * Decided by the caller; the card does not look for its own id in selectedProjects.
   */
  isSelected: boolean
  openProject: (id: string) => void
  /**
   * Optional: without it, a single click on the card has no effect, while a double click still
   * opens the project.
   */
  projectClickHandler?: (event: BoxPress, id: string) => void
}

export function ProjectCard(props: ProjectCardProps) {
  // Leaving out selectedProjects also leaves out the context menu. An empty array is truthy, so it
  // still gives a menu.
  const { projectId, selectedProjects, isSelected, openProject, projectClickHandler } = props
  const { t } = useTranslation()
  const project = useSelector((state: RootState) => selectProjectById(state, projectId))
  if (!project) return null
  // The icon and the label both derive from this category, not from the raw shoot type, so they
  // cannot disagree.
  const category = shootTypeCategoryOf(project.shootType)
  const Icon = shootTypeIconOf(category)
  // Ties the accessible name of the box to the name in the footer. It contains the project id
  // because many cards can be on the page at once.
  const nameId = `project_${projectId}_name`
  // The badge for an unavailable source lies over the top left corner of the cover and does not
  // move the layout. Its tooltip text is repeated as the label of the icon, which would otherwise
  // mean nothing to a screen reader. In the footer line, the date, the count and the dots keep
  // their width, so a narrow card shortens the shoot type first.
  return (
    <EntityBox
      role="listitem"
      aria-labelledby={nameId}
      testId={`project-box-${projectId}`}
      data-project={projectId}
      isSelected={isSelected}
      onClick={event => projectClickHandler?.(event, projectId)}
      onDoubleClick={() => openProject(projectId)}
      contextMenu={selectedProjects && <ProjectCardContextMenu selectedProjects={selectedProjects} project={project} />}
      contextMenuClassName={contextMenuClass(projectId)}
    >
      {!project.available && (
        <Tooltip
          text={t('projects.projectBox.disconnected.tooltip')}
          orientation="below"
          alignment="left"
          data-testid="project-source-disconnected"
          className="absolute top-3 left-3 z-1"
        >
          <span className="flex size-7 items-center justify-center rounded-full bg-stealthBomber/80 text-white">
            <Unplug
              size={15}
              strokeWidth={1.75}
              role="img"
              aria-label={t('projects.projectBox.disconnected.tooltip')}
            />
          </span>
        </Tooltip>
      )}
      <div className="h-[191px] bg-ballBearing dark:bg-plagueis">
        <ProjectCover project={project} />
      </div>
      <CardFooter
        line={
          <>
            <TruncatedIconLabel
              icon={<Icon size={13} strokeWidth={1.75} className="shrink-0" aria-hidden />}
              label={shootTypeLabelOf(category, t)}
            />
            <Dot />
            <span className="shrink-0 uppercase">
              <DateText value={Date.parse(project.createdAt)} format="descriptiveDatetime" />
            </span>
            <Dot />
            <span className="shrink-0">
              <Message id="projects.projectBox.imagesCount" values={{ count: project.assetCount }} />
            </span>
          </>
        }
        nameId={nameId}
        name={project.name}
      />
    </EntityBox>
  )
}

/** Returns the class names by which tests and styles find the menu of a card. */
export const contextMenuClass = (projectId: string) =>
  `project-box-context testId-project-box-context-menu-${projectId}`

/**
 * Separates the parts of a footer line. It must not shrink, as the line is a flex row that never
 * wraps.
 */
export const Dot = () => <span className="shrink-0 px-[6px]">•</span>

/** The footer of a card: a small line, with the name below it. */
export function CardFooter({ line, name, nameId }: { line: ReactNode; name: string; nameId?: string }) {
  // A long name is shortened by truncateMiddle first, and the CSS cuts off whatever is still too
  // wide; the title keeps the full name for hovering. Without a nameId the element simply has no
  // id, which suits a card that labels its box directly.
  return (
    <div className="px-4 py-3">
      <div className="flex items-center whitespace-nowrap font-medium text-11 text-gumboot leading-5 dark:text-robotFriend">
        {line}
      </div>
      <div
        id={nameId}
        data-private=""
        title={name}
        className="truncate font-semibold text-16 text-stealthBomber leading-7 dark:text-arcticFox"
      >
        {truncateMiddle(name, 34, 9)}
      </div>
    </div>
  )
}
