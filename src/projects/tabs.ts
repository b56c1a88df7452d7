import { createSlice, type PayloadAction } from '@reduxjs/toolkit'

declare module '../core/store.ts' {
  interface RootState {
    tabBar: TabBarState
  }
}

export interface Tab {
  id: string
  /** A draft stands for something that does not exist yet. */
  type: 'entity' | 'draft'
  entityType: string
  entityId: string
  /** Shown when the tab gets the focus; null for the entity's own. */
  route: string | null
  hasUpdates?: boolean
}
export interface TabBarState {
  tabs: Tab[]
  activeTabId: string | null
}

/** Only the tab manager writes it. */
export const tabBar = createSlice({
  name: 'tabBar',
  initialState: { tabs: [], activeTabId: null } as TabBarState,
  reducers: { setState: (_, { payload }: PayloadAction<TabBarState>) => payload },
})
export const { setState: setTabBarState } = tabBar.actions

export const selectActiveTab = ({ tabBar }: { tabBar: TabBarState }): Tab | undefined =>
  tabBar.tabs.find(tab => tab.id === tabBar.activeTabId)
