/*
 * Puts together the home page for projects: tabs, toolbar actions, sort controls and the grid. The
 * chosen tab is local state, while the projects, the available tabs and the sort preferences come
 * from the store. The tab selects the list of ids, and that one list feeds both the selection
 * behaviour and the grid, so the two agree on content and order. Mounting the page also starts a
 * refresh of the stored data.
 */
import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { appStore, type RootState } from '../../../core/store.ts'
import { selectProjectsSortDirection, selectProjectsSortKey } from '../../../preferences/select.ts'
import { preferencesActions } from '../../../preferences/state.ts'
import { selectArchivedProjects, selectShootTypeCategoryTabs } from '../../../projects/select.ts'
import { fetchIncompleteIngestions, fetchProjects } from '../../../projects/state.ts'
import { HomeLayout } from '../../../ui/home/HomeLayout.tsx'
import { PageHeader } from '../../../ui/home/PageHeader.tsx'
import { PageToolbar } from '../../../ui/home/PageToolbar.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { archiveUnusedProjects } from '../../archive.ts'
import { sameList, selectHomeProjectIds } from '../../select.ts'
import { ProjectGrid } from './ProjectGrid.tsx'
import { ProjectsSortControls } from './ProjectsSortControls.tsx'
import { ProjectsToolbarActions } from './ProjectsToolbarActions.tsx'
import { ProjectsToolbarTabs } from './ProjectsToolbarTabs.tsx'
import { useProjectListBehaviour } from './useProjectListBehaviour.ts'

export function ProjectsHomePage() {
  const { t } = useTranslation()
  const [chosenTab, setTab] = useState('all')
  // When sameList finds both results equal, useSelector keeps the earlier array. Its identity
  // matters, because the toolbar tabs measure themselves again whenever they get another array.
  const shootTypeTabs = useSelector(selectShootTypeCategoryTabs, sameList)
  const archivedProjectCount = useSelector((state: RootState) => selectArchivedProjects(state).length)
  // The order here is 'all', the categories, then 'archived', which is included only if at least
  // one project is archived.
  const tabs = ['all', ...shootTypeTabs, ...(archivedProjectCount ? ['archived'] : [])]
  const tab = tabs.includes(chosenTab) ? chosenTab : 'all' // the tab's last project is gone
  // Setting state while rendering makes React render again at once. Without it the old choice
  // would stay stored and come back by itself when its tab reappeared. It cannot loop: if
  // 'archived' is chosen and the last archived project is restored, the tab becomes 'all', which
  // is in the list on every render.
  if (tab !== chosenTab) setTab(tab)

  const projects = useSelector((state: RootState) => selectHomeProjectIds(state, tab))
  const list = useProjectListBehaviour({ projects, projectTabType: tab })
  useRefreshProjectsOnMount()

  return (
    <HomeLayout
      header={<PageHeader text={t('projects.home.header')} />}
      toolbar={
        <PageToolbar
          LHS={
            <ProjectsToolbarTabs
              projectTabType={tab}
              shootTypeTabs={shootTypeTabs}
              archivedProjectCount={archivedProjectCount}
              onSelectTab={setTab}
            />
          }
          RHS={
            <>
              <ProjectsToolbarActions selectedProjects={list.selectedProjects} projectTabType={tab} />
              <ProjectsSortControls
                sortKey={useSelector(selectProjectsSortKey)}
                sortDirection={useSelector(selectProjectsSortDirection)}
                setSortKey={key => appStore.dispatch(preferencesActions.setProjectsSortKey(key))}
                setSortDirection={way => appStore.dispatch(preferencesActions.setProjectsSortDirection(way))}
              />
            </>
          }
        />
      }
      grid={<ProjectGrid projectTabType={tab} sortedProjects={projects} {...list} />}
    />
  )
}

/** Reads the list again each time it is shown. */
function useRefreshProjectsOnMount(): void {
  // The empty dependency list ties this to mounting, so switching tabs fetches nothing. The
  // function returned by archiveUnusedProjects is the effect's cleanup and runs when the page is
  // left.
  useEffect(() => {
    const stopArchiving = archiveUnusedProjects()
    appStore.dispatch(fetchProjects())
    appStore.dispatch(fetchIncompleteIngestions())
    return stopArchiving
  }, [])
}
