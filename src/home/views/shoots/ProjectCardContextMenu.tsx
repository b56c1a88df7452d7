/*
 * Builds the entries of a project card's context menu, in one form for several selected projects
 * and another for a single one. The number of selected ids picks the form: the first works on
 * those ids, the second on the card's own project. Clicks go to the home actions that open,
 * archive or delete, to a modal for renaming, or to the store for the shoot type. A separate menu
 * serves a project whose copy is unfinished and gets its state and its cancel function from the
 * caller.
 */
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { appStore } from '../../../core/store.ts'
import type { Project } from '../../../projects/model/project.ts'
import { setProjectShootType } from '../../../projects/state.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { localizedShootTypes, shootTypeIconOf, TruncatedIconLabel } from '../../../projects/views/shootTypes.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ContextMenuItem, ContextMenuSeparator, ContextSubMenu } from '../../../ui/menus/ContextMenu.tsx'
import { MenuTickSlot } from '../../../ui/menus/MenuParts.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { archiveProjects } from '../../archive.ts'
import { requestDeletion } from '../../deletion.ts'
import { resumeIngestion } from '../../ingestions.ts'
import { DOUBLE_CLICK_NOTIFICATION_KEY, openProjectTab } from '../../tabs/open.ts'
import { projectsOf } from './useProjectListBehaviour.ts'

interface ProjectCardContextMenuProps {
  /**
   * May be empty or hold a single id; the menu then acts on the card's project and not on this
   * list.
   */
  selectedProjects: readonly string[]
  project: Project
}

/** The context menu for the card's project, or for all selected ones. */
export function ProjectCardContextMenu({ selectedProjects, project }: ProjectCardContextMenuProps) {
  const showModal = useShowModal()
  // Controls just the submenu in the menu for one project. The menu for several has no shoot type
  // entry, whatever the flag says.
  const { enabled: hasShootTypes } = useFeatureFlag('shootTypeDetection')
  const { id } = project
  const selectedCount = selectedProjects.length

  // Takes at least two ids to get the bulk menu. With 0 or 1 selected, control falls through to
  // the entries below, which use the card's own id. Test ids carry the card's id in both forms, so
  // three selected projects still give one open entry named after this card.
  if (selectedCount > 1)
    return (
      <>
        <ContextMenuItem testId={`project-box-options-open-multiple-${id}`} onClick={() => openAll(selectedProjects)}>
          <Message id="projects.home.boxContextMenu.open" values={{ selectedCount }} />
        </ContextMenuItem>
        <ContextMenuItem
          testId={`project-box-options-archive-multiple-${id}`}
          onClick={() => archiveProjects({ projectIds: selectedProjects })}
        >
          <Message id="projects.home.boxContextMenu.archive" values={{ selectedCount }} />
        </ContextMenuItem>
        <ContextMenuSeparator />
        <ContextMenuItem
          testId={`project-box-options-delete-multiple-${id}`}
          isDangerous
          onClick={() => requestDeletion(projectsOf(selectedProjects))}
        >
          <Message id="projects.home.boxContextMenu.delete" values={{ selectedCount }} />
        </ContextMenuItem>
      </>
    )

  // The messages are shared with the bulk menu, so the count is given as a fixed 1 here.
  // selectedCount would be wrong for the text, since it is 0 when nothing is selected.
  return (
    <>
      <ContextMenuItem
        testId={`project-box-options-open-${id}`}
        onClick={() => openProjectTab(id, { trigger: 'entity_list_context_menu' })}
      >
        <Message id="projects.home.boxContextMenu.open" values={{ selectedCount: 1 }} />
      </ContextMenuItem>
      <ContextMenuItem
        testId={`project-box-options-rename-${id}`}
        onClick={() => showModal({ type: 'rename-project', project })}
      >
        <Message id="projects.home.boxContextMenu.rename" />
      </ContextMenuItem>
      {hasShootTypes && <ShootTypeSubmenu project={project} />}
      <ContextMenuSeparator />
      <ContextMenuItem
        testId={`project-box-options-archive-${id}`}
        onClick={() => archiveProjects({ projectIds: [id] })}
      >
        <Message id="projects.home.boxContextMenu.archive" values={{ selectedCount: 1 }} />
      </ContextMenuItem>
      <ContextMenuSeparator />
      <ContextMenuItem
        testId={`project-box-options-delete-${id}`}
        isDangerous
        onClick={() => requestDeletion([project])}
      >
        <Message id="projects.home.boxContextMenu.delete" values={{ selectedCount: 1 }} />
      </ContextMenuItem>
    </>
  )
}

/** Opens each project in a tab, and activates the last one. */
function openAll(ids: readonly string[]): void {
  // Runs once before the loop, so the notification is cleared however many tabs follow, even for
  // an empty list.
  toast.clearToast(DOUBLE_CLICK_NOTIFICATION_KEY)
  // Tabs are opened in the order of the ids. For a, b and c the activate flag is false, false and
  // true, so just c asks to become the active tab.
  for (const id of ids)
    tabManager.open(
      { entityType: 'project', entityId: id, activate: id === ids.at(-1) },
      { trigger: 'entity_list_context_menu' },
    )
}

/**
 * A project without a shoot type is treated as 'unknown', both for the tick and for the check that
 * skips an unchanged choice.
 */
function ShootTypeSubmenu({ project: { id, shootType = 'unknown' } }: { project: Project }) {
  const { t, locale } = useTranslation()
  const choose = (type: { value: string; quorrin: string }) => {
    // Choosing the type that is already set neither writes to the store nor sends an event, so
    // each event stands for a real change.
    if (type.quorrin === shootType) return
    // The store receives the quorrin field, which is also what shootType is compared with for the
    // tick. The event below sends the value field instead, so the two must not be swapped.
    appStore.dispatch(setProjectShootType({ projectId: id, shootType: type.quorrin }))
    trackAnalyticsEvent({
      topic: 'shoot_type_corrected',
      data: { project_id: id, corrected_type: type.value, source: 'project_card', other_type: null },
    })
  }
  return (
    <ContextSubMenu title={t('common.shootType')} testId="shoot-type-subtrigger">
      {localizedShootTypes(t, locale).map(type => {
        // Held in a capitalised variable because JSX would read a lowercase name as an HTML tag.
        const Icon = shootTypeIconOf(type.quorrin)
        return (
          <ContextMenuItem
            key={type.quorrin}
            className={`shoot-type-sub-menu-${type.quorrin}`}
            isChosen={type.quorrin === shootType}
            onClick={() => choose(type)}
          >
            <span className="flex items-center">
              <MenuTickSlot isSelected={type.quorrin === shootType} />
              <TruncatedIconLabel icon={<Icon size={14} strokeWidth={1.5} aria-hidden />} label={type.label} />
            </span>
          </ContextMenuItem>
        )
      })}
    </ContextSubMenu>
  )
}

interface IncompleteIngestionMenuProps {
  projectId: string
  isCopying: boolean
  cancel: () => Promise<boolean>
}

/**
 * Resume is offered only while no copy is running. Its separator sits in the same condition, so
 * none is left above a lone cancel entry. Cancel is there in both states, and its promise is
 * dropped because the menu does nothing with the result.
 */
export function IncompleteIngestionMenu({ projectId, isCopying, cancel }: IncompleteIngestionMenuProps) {
  return (
    <>
      {!isCopying && (
        <>
          <ContextMenuItem
            testId={`project-box-options-resume-${projectId}`}
            onClick={() => resumeIngestion(projectId)}
          >
            <Message id="projects.home.boxContextMenu.resume" />
          </ContextMenuItem>
          <ContextMenuSeparator />
        </>
      )}
      <ContextMenuItem testId={`project-box-options-cancel-${projectId}`} isDangerous onClick={() => void cancel()}>
        <Message id="projects.home.boxContextMenu.cancel" />
      </ContextMenuItem>
    </>
  )
}
