/*
 * Provides the items for the context menus of the tabs. The closing items are shared: the views of
 * the other tabs use CloseTabItems alone or after their own items, and the home button uses
 * CloseAllTabsItem alone. Closing and focusing go straight to tabManager, changes to a project's
 * folder are dispatched as actions, and renaming opens a modal.
 */
import { useDispatch, useSelector } from 'react-redux'
import { truncateMiddle } from '../../../core/fileNames.ts'
import type { RootState } from '../../../core/store.ts'
import { ingestMore } from '../../../ingest/openIngestPage.ts'
import type { Project } from '../../../projects/model/project.ts'
import { changeProjectSource, openProjectFolder, rescanProject } from '../../../projects/state.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import type { Tab } from '../../../projects/tabs.ts'
import { MenuShortcutHint } from '../../../ui/keys/MenuShortcutHint.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { ContextMenuItem, ContextMenuSeparator, ContextSubMenu } from '../../../ui/menus/ContextMenu.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'

/**
 * Goes along with each call to tabManager made here, which tells these apart from clicks on the
 * tab itself.
 */
const trigger = 'context_menu'

/**
 * Closing the others is relative to the tab whose menu is open, which need not be the active one.
 * The item that closes all tabs is missing for a draft.
 */
export function CloseTabItems({ tab }: { tab: Tab }) {
  // The shortcut is shown only for the active tab; in the menu of another tab it would promise to
  // close the wrong one.
  const isActive = useSelector((state: RootState) => state.tabBar.activeTabId === tab.id)
  return (
    <>
      <ContextMenuItem onClick={() => tabManager.close(tab, { trigger })}>
        <Message id="tabBar.contextMenu.tab.closeTab" />
        {isActive && <MenuShortcutHint shortcut="close-tab" />}
      </ContextMenuItem>
      <ContextMenuItem onClick={() => tabManager.closeOthers(tab, { trigger })}>
        <Message id="tabBar.contextMenu.tab.closeOtherTabs" />
      </ContextMenuItem>
      {tab.type !== 'draft' && <CloseAllTabsItem />}
    </>
  )
}

export function CloseAllTabsItem() {
  return (
    <ContextMenuItem onClick={() => tabManager.closeAll({ trigger })}>
      <Message id="tabBar.contextMenu.tab.closeAllTabs" />
    </ContextMenuItem>
  )
}

/**
 * Needs the tab besides the project, because the menu can be opened on a tab in the background.
 */
function IngestMoreItem({ project, tab }: { project: Project; tab: Tab }) {
  const ingest = () => {
    // The focus has to change before ingestMore runs.
    tabManager.focus(tab, { trigger }) // this page belongs to the open shoot
    ingestMore(project)
  }
  return (
    <ContextMenuItem testId="project-tab-menu-ingest-more" onClick={ingest}>
      <Message id="tabBar.contextMenu.project.ingestMore" />
    </ContextMenuItem>
  )
}

/**
 * Renaming hands the whole project to the modal, while the actions get only its id. The folder's
 * path is the label of the single item in the submenu, shortened in the middle so that its
 * beginning and end stay readable.
 */
export function ProjectTabMenu({ tab, project }: { tab: Tab; project: Project }) {
  const dispatch = useDispatch()
  const showModal = useShowModal()
  const { id, path } = project
  return (
    <>
      <ContextMenuItem testId="project-tab-menu-rename" onClick={() => showModal({ type: 'rename-project', project })}>
        <Message id="tabBar.contextMenu.project.renameProject" />
      </ContextMenuItem>
      <ContextSubMenu title={<Message id="tabBar.contextMenu.project.openFolderOnOS" />}>
        <ContextMenuItem onClick={() => dispatch(openProjectFolder({ id }))}>
          <span data-private="">{truncateMiddle(path, 60, 9)}</span>
        </ContextMenuItem>
      </ContextSubMenu>
      <ContextMenuItem onClick={() => dispatch(changeProjectSource({ id }))}>
        <Message id="tabBar.contextMenu.project.changeSource" />
      </ContextMenuItem>
      <ContextMenuItem onClick={() => dispatch(rescanProject({ id }))}>
        <Message id="tabBar.contextMenu.project.refreshSource" />
      </ContextMenuItem>
      <IngestMoreItem project={project} tab={tab} />
      <ContextMenuSeparator />
      <CloseTabItems tab={tab} />
    </>
  )
}
