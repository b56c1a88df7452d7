import { createNextState } from '@reduxjs/toolkit'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appHistory } from '../core/appHistory.ts'
import { routes } from '../core/routes.ts'
import { appStore } from '../core/store.ts'
import { customerChat } from '../ui/chat/customerChat.ts'
import { createTabManager, type TabEntityHandlers } from './model/tabManager.ts'
import { setTabBarState } from './tabs.ts'

const handlers: TabEntityHandlers = {}

/** Adds tab types. Each room provides its own. */
export const provideTabTypes = (given: TabEntityHandlers): unknown => Object.assign(handlers, given)

/** Opens, closes and focuses tabs. Use it to show anything in a tab or to go home. */
export const tabManager = createTabManager({
  getState: () => appStore.getState().tabBar,
  setState: change => void appStore.dispatch(setTabBarState(createNextState(appStore.getState().tabBar, change))),
  handlers,
  home: {
    onBlur() {
      customerChat('hide')
      if (appHistory.getSnapshot().pathname.startsWith(routes.stylesHome)) appHistory.push(routes.stylesHome)
      else appHistory.replace(routes.projectsHome)
    },
  },
  showRoute: route => appHistory.push(route),
  track: trackAnalyticsEvent,
})
