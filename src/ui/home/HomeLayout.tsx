/*
 * Lays out a home page: tabs on the left, a scrolling column beside them and the host's footer
 * beneath. The current path decides which tab is active and what the footer is told for analytics.
 * The scrolling element is handed down through a context, so that content such as a card grid can
 * measure and restore its scroll position.
 */
import { createContext, type ReactNode, useContext, useState } from 'react'
import { useLocation } from 'react-router'
import { routes } from '../../core/routes.ts'
import { useUiHost } from '../host.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import { ProjectsNavIcon, StylesNavIcon } from './navIcons.tsx'
import { SidebarTabItem } from './SidebarTabItem.tsx'

/**
 * The name is also the last part of the translation key and is compared with the current page, so
 * it has to match in all three places.
 */
const pages = [
  { name: 'projects', route: routes.projectsHome, Icon: ProjectsNavIcon },
  { name: 'styles', route: routes.stylesHome, Icon: StylesNavIcon },
] as const

/** The scrolling element, for cards that scroll in something other than a home page. */
export const ScrollArea = createContext<HTMLElement | null>(null)
/** Returns the element in which a home page scrolls. */
export const useHomeScrollArea = () => useContext(ScrollArea)

interface HomeLayoutProps {
  header: ReactNode
  toolbar: ReactNode
  grid: ReactNode
  /**
   * Rendered after the grid, inside the scrolling element, and so able to use useHomeScrollArea
   * too.
   */
  children?: ReactNode
}

/** The layout of the home pages, with the tabs that lead from one to the other. */
export function HomeLayout({ header, toolbar, grid, children }: HomeLayoutProps) {
  const { t } = useTranslation()
  const { HomeFooter } = useUiHost()
  // Only the exact styles route counts as styles; any other path marks the projects tab.
  const current = useLocation().pathname === routes.stylesHome ? 'styles' : 'projects'
  // Kept in state and not in a ref, because setting it renders again and so passes the element on.
  // During the first render it is still null, which readers of the context must allow for.
  const [scrollArea, setScrollArea] = useState<HTMLElement | null>(null)
  return (
    <div className="flex h-full bg-caspar dark:bg-tui">
      <div
        role="tablist"
        aria-orientation="vertical"
        className="w-20 shrink-0 border-cinderBlock border-r bg-arcticFox pt-12 dark:border-stealthBomber dark:bg-kahu"
      >
        {pages.map(({ name, route, Icon }) => (
          <SidebarTabItem
            key={name}
            route={route}
            label={t(`home.sidebarMenu.${name}`)}
            icon={Icon}
            active={name === current}
          />
        ))}
      </div>
      <div className="flex min-w-0 grow flex-col">
        <main ref={setScrollArea} className="flex min-h-0 grow scroll-pt-18 scroll-pb-6 flex-col overflow-y-auto">
          <ScrollArea value={scrollArea}>
            {header}
            {toolbar}
            {grid}
            {children}
          </ScrollArea>
        </main>
        <HomeFooter analyticsLocation={current === 'styles' ? 'profiles' : 'projects'} />
      </div>
    </div>
  )
}
