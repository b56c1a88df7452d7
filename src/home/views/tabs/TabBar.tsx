/*
 * Lays out the tab bar and lets the tabs be dragged into another order. useTabs selects the tabs
 * to show, tabViews supplies a component for each entity type, and the order after a drag goes to
 * tabManager, so the store stays the source of the order. The only local state is the id of the
 * dragged tab, which is passed down so that the end of a drag is not taken for a click. LazyMotion
 * loads domMax, the feature set of Motion that includes dragging and layout animations.
 */
import { domMax, LazyMotion } from 'motion/react'
import { Reorder } from 'motion/react-m'
import { useState } from 'react'
import { shallowEqual, useSelector } from 'react-redux'
import { isAppRoute } from '../../../core/routes.ts'
import type { RootState } from '../../../core/store.ts'
import { selectRoute } from '../../../core/surroundings.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import type { Tab } from '../../../projects/tabs.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { HomeTabButton } from './HomeTabButton.tsx'
import { NewProjectTabButton } from './NewProjectTabButton.tsx'
import { tabViews } from './tabViews.tsx'

/**
 * The group asks for this width per tab, so five tabs ask for 70rem. It may shrink below that, and
 * its tabs share the space equally down to 64 pixels each, after which the group scrolls.
 */
const WIDEST_REM = 14
/** The mouse may still be moving when somebody clicks a tab. */
const DRAG_PX = 10
/** There may be more tabs than fit. */
const bringIntoView = (tab: HTMLElement | null) => tab?.scrollIntoView({ block: 'nearest', inline: 'nearest' })

/** The tabs of the open shoots, in the photographer's order, between the home button and the one for a new project. */
export function TabBar() {
  const { t } = useTranslation()
  const { tabs, activeTab } = useTabs()
  const [draggedId, setDraggedId] = useState<string>()
  // The selector is evaluated on every render, before any return, so the order of hooks stays the
  // same.
  if (!isAppRoute(useSelector(selectRoute))) return null
  return (
    <LazyMotion features={domMax}>
      <div data-testid="main-tab-bar" className="flex h-full min-w-0 grow items-end">
        <HomeTabButton />
        <Reorder.Group
          as="div"
          role="tablist"
          aria-label={t('tabBar.mainTabs.ariaLabel')}
          axis="x"
          values={tabs}
          onReorder={tabManager.reorderTabs}
          className="flex min-w-0 shrink items-end overflow-x-auto [scrollbar-width:none]"
          style={{ flexBasis: `${tabs.length * WIDEST_REM}rem` }}
        >
          {tabs.map(tab => {
            // An entity type without a view gives undefined, and its tab is left out of the bar.
            const View = tabViews[tab.entityType]
            // Comparing objects is enough, because useTabs finds activeTab in this same array.
            const isActive = tab === activeTab
            return (
              View && (
                <Reorder.Item
                  key={tab.id}
                  as="div"
                  role="tab"
                  aria-selected={isActive}
                  value={tab}
                  ref={isActive ? bringIntoView : undefined}
                  onKeyDown={({ key, target, currentTarget }) => {
                    // Enter on an element inside the tab, such as its close button, bubbles up to
                    // here and must not focus the tab too.
                    if (key === 'Enter' && target === currentTarget) tabManager.focus(tab, { trigger: 'tab_click' })
                  }}
                  onDrag={(_, { offset }) => Math.abs(offset.x) >= DRAG_PX && setDraggedId(tab.id)}
                  onDragEnd={() => setDraggedId(undefined)}
                  className="group/tab @container h-[34px] min-w-[64px] grow basis-0 outline-none"
                >
                  <View tab={tab} isActive={isActive} isDragging={tab.id === draggedId} />
                </Reorder.Item>
              )
            )
          })}
        </Reorder.Group>
        <NewProjectTabButton />
      </div>
    </LazyMotion>
  )
}

/** Returns the tabs whose shoots exist. The active tab is always included. */
export function useTabs(): { tabs: Tab[]; activeTab: Tab | null } {
  const activeTabId = useSelector(({ tabBar }: RootState) => tabBar.activeTabId)
  const tabs = useSelector(({ tabBar }: RootState) => {
    // The set is searched by object identity, so it matches only if the very tab objects of the
    // store come back.
    const existing = new Set(tabManager.sanitizeByEntityExistence(tabBar.tabs))
    // Filtering the original list keeps its order. The result is a new array each time, and
    // shallowEqual compares its elements so that an equal list causes no render.
    return tabBar.tabs.filter(tab => tab.id === activeTabId || existing.has(tab))
  }, shallowEqual)
  return { tabs, activeTab: tabs.find(({ id }) => id === activeTabId) ?? null }
}
