import { createSlice, type PayloadAction } from '@reduxjs/toolkit'

declare module '../core/store.ts' {
  interface RootState {
    tabBar: TabBarState
  }
}

export interface Tab {
  id: string
  /** A draft is a tab for something that does not exist yet. */
  type: 'entity' | 'draft'
  entityType: string
  entityId: string
  /** The route shown when the tab gets the focus; null for the default route of its type. */
  route: string | null
  hasUpdates?: boolean
}
export interface TabBarState {
  tabs: Tab[]
  activeTabId: string | null
}

/** The state of the tab bar. Only the tab manager changes it. */
export const tabBar = createSlice({
  name: 'tabBar',
  initialState: { tabs: [], activeTabId: null } as TabBarState,
  reducers: { setState: (_, { payload }: PayloadAction<TabBarState>) => payload },
})
export const { setState: setTabBarState } = tabBar.actions

export const selectActiveTab = ({ tabBar }: { tabBar: TabBarState }): Tab | undefined =>
  tabBar.tabs.find(tab => tab.id === tabBar.activeTabId)
