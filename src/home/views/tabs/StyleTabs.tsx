/*
 * Draws the tabs that have to do with presets: one being built or trained, the automatic builder,
 * and the page with previews. All of them put the same icon and a title into TabFrame. ProfileTab
 * and its menu each select the preset by the tab's entityId and follow its status, whereas PageTab
 * finds its preset through the query of the tab's route.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { openProfileModification, openStylePreviews } from '../../../styles/previews.ts'
import { selectProfileById } from '../../../styles/profiles.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { ContextMenuItem, ContextMenuSeparator } from '../../../ui/menus/ContextMenu.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { ProgressLoader } from '../../../ui/progress/ProgressLoader.tsx'
import { CloseTabItems } from './menus.tsx'
import { TabFrame, type TabViewProps } from './TabFrame.tsx'

/**
 * In any other status the tab shows a spinner.
 */
const settled = ['incomplete', 'complete', 'failed']

/** The tab of a preset in the builder or in training. It may not have a name yet. */
export function ProfileTab(props: TabViewProps) {
  // The red dot for a failed preset is left out only if the tab is active and has a route. Without
  // a record there is neither dot nor spinner, and the title falls back to the one for a new
  // preset.
  const { tab, isActive } = props
  const style = useSelector((state: RootState) => selectProfileById(state, tab.entityId))
  return (
    <TabFrame {...props} testId="profile-tab" menu={<ProfileTabMenu {...props} />}>
      <StyleTabIcon />
      <span className="truncate" data-private="">
        {style?.name ?? <Message id="tabBar.profileTab.newProfileTabTitle" />}
      </span>
      {style?.status === 'failed' && (!tab.route || !isActive) && (
        <span className="size-[7px] shrink-0 rounded-full bg-voltorb" />
      )}
      {style && !settled.includes(style.status) && <ProgressLoader slow className="shrink-0" />}
    </TabFrame>
  )
}

/**
 * The items depend on the preset: a preview needs a model, and modifying is offered only after a
 * failure. Renaming is there for every preset with a record.
 */
function ProfileTabMenu({ tab }: TabViewProps) {
  const style = useSelector((state: RootState) => selectProfileById(state, tab.entityId))
  const showModal = useShowModal()
  const trigger = 'tab_context_menu'
  // A draft may have no record yet, so there is nothing to rename, preview or modify.
  if (!style) return <CloseTabItems tab={tab} />
  return (
    <>
      <ContextMenuItem
        testId="profile-tab-menu-rename"
        onClick={() => showModal({ type: 'rename-profile', profile: style })}
      >
        <Message id="tabBar.contextMenu.style.renameStyle" />
      </ContextMenuItem>
      {style.hasModel && (
        <ContextMenuItem testId="profile-tab-menu-preview" onClick={() => openStylePreviews(style.id, trigger)}>
          <Message id="tabBar.contextMenu.style.previewStyle" />
        </ContextMenuItem>
      )}
      {style.status === 'failed' && (
        <ContextMenuItem testId="profile-tab-menu-modify" onClick={() => openProfileModification(style, trigger)}>
          <Message id="tabBar.contextMenu.style.modifyStyle" />
        </ContextMenuItem>
      )}
      <ContextMenuSeparator />
      <CloseTabItems tab={tab} />
    </>
  )
}

/** The tab for presets that are created automatically. */
export const AutomaticBuilderTab = (props: TabViewProps) => (
  <TabFrame {...props} testId="automatic-builder-tab">
    <StyleTabIcon />
    <span className="truncate">
      <Message id="profiles.new.automatic.tab" />
    </span>
  </TabFrame>
)

/** The tab with previews of presets. */
export function PageTab(props: TabViewProps) {
  // For a route such as /page?selectedProfileId=7 this gives 7. A tab without a route, or a route
  // without a query, makes URLSearchParams empty, and the null from get becomes undefined for the
  // selector.
  const id = new URLSearchParams(props.tab.route?.split('?')[1]).get('selectedProfileId') ?? undefined
  // Selects just the name, so other changes to the preset do not render the tab again. Without a
  // name the message receives the string false as its value.
  const name = useSelector((state: RootState) => selectProfileById(state, id)?.name)
  return (
    <TabFrame {...props} testId="page-tab" menu={<CloseTabItems tab={props.tab} />}>
      <StyleTabIcon />
      <span className="truncate" data-private="">
        <Message id="tabBar.profileTab.profileTabTitle" values={{ profileName: name ?? 'false' }} />
      </span>
    </TabFrame>
  )
}

/**
 * Decorative and hidden from screen readers. The tabs above may refer to this constant because
 * they read it only when they render, after the module has been evaluated.
 */
const StyleTabIcon = () => (
  <svg width="9" height="9" viewBox="0 0 9 9" aria-hidden="true" className="shrink-0 fill-pukeko">
    <circle cx="4.5" cy="4.5" r="4.5" />
    <path
      className="fill-white"
      d="M4.5 1.5c.2 1.8 1.2 2.8 3 3-1.8.2-2.8 1.2-3 3-.2-1.8-1.2-2.8-3-3 1.8-.2 2.8-1.2 3-3Z"
    />
  </svg>
)
