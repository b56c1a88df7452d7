/*
 * Maps the entity type of a tab to the component that draws it. The tab bar looks up each tab here
 * and leaves out those without an entry, so a new type becomes visible only once it is added.
 */
import type { FunctionComponent } from 'react'
import { Message } from '../../../ui/locales/Message.tsx'
import { IngestionTab } from './IngestionTab.tsx'
import { CloseTabItems } from './menus.tsx'
import { ProjectTab } from './ProjectTab.tsx'
import { AutomaticBuilderTab, PageTab, ProfileTab } from './StyleTabs.tsx'
import { TabFrame, type TabViewProps } from './TabFrame.tsx'

export const tabViews: Partial<Record<string, FunctionComponent<TabViewProps>>> = {
  project: ProjectTab,
  projectWithIngestions: IngestionTab,
  'draft-project': NewProjectTab,
  profile: ProfileTab,
  'draft-profile': ProfileTab,
  automaticProfileBuilder: AutomaticBuilderTab,
  page: PageTab,
}

/**
 * isActive stands after the spread and overrides the passed value, so a draft is always drawn as
 * active.
 */
function NewProjectTab(props: TabViewProps) {
  return (
    <TabFrame {...props} isActive testId="new-project-tab" menu={<CloseTabItems tab={props.tab} />}>
      <span className="truncate">
        <Message id="tabBar.newProject" />
      </span>
    </TabFrame>
  )
}
