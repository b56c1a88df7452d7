/*
 * Maps paths to pages, largely through the shared `routes` table, and nests routes where several
 * pages share a frame. Two pages also mount the project behind themselves: ingest progress does so
 * once a project is active, importing does so at once. Both go through ProjectBehind, which is
 * `inert`, so the project there takes neither focus nor clicks while it is laid out in its place.
 * The onboarding layout is loaded by a dynamic import that is rewrapped as `default`, because
 * `lazy` accepts only a default export.
 */
import { lazy, Suspense } from 'react'
import { useSelector } from 'react-redux'
import { Outlet, Route, Routes } from 'react-router'
import { AuthLandingPage } from '../../clients/signIn/views/AuthLandingPage.tsx'
import { LoginPage } from '../../clients/signIn/views/LoginPage.tsx'
import { NoInternetPage } from '../../clients/signIn/views/NoInternetPage.tsx'
import { routes } from '../../core/routes.ts'
import { createProjectFromCards } from '../../home/create/createProject.ts'
import { ImportProgressTitle } from '../../home/views/create/ImportProgressTitle.tsx'
import { NewProjectNameForm } from '../../home/views/create/NewProjectNameForm.tsx'
import { NewProjectPage } from '../../home/views/create/NewProjectPage.tsx'
import { ProjectSourcePage } from '../../home/views/create/ProjectSourcePage.tsx'
import { ShootTypePage } from '../../home/views/create/ShootTypePage.tsx'
import { SuggestIngestPage } from '../../home/views/create/SuggestIngestPage.tsx'
import { IngestProgressPage } from '../../home/views/IngestProgressPage.tsx'
import { ProjectsHomePage } from '../../home/views/shoots/ProjectsHomePage.tsx'
import { IngestionsViewFrame } from '../../ingest/views/IngestionsViewFrame.tsx'
import { IngestPage } from '../../ingest/views/page/IngestPage.tsx'
import { DeprecatedPrototypeNotice } from '../../onboarding/prototypes/DeprecatedPrototypeNotice.tsx'
import { selectActiveProjectId } from '../../projects/select.ts'
import { DeprecatedVersionPage } from '../../projects/views/DeprecatedVersionPage.tsx'
import { ProfilesHomePage } from '../../styles/views/home/ProfilesHomePage.tsx'
import { ProfilesPreviewsPage } from '../../styles/views/previews/ProfilesPreviewsPage.tsx'
import { NewProfileLayout } from '../../training/views/NewProfileLayout.tsx'
import {
  AutomaticProfileBuilderPage,
  NewProfileNameStep,
  StyleBuilderGate,
  StyleTrainingPage,
} from '../../training/views/pages.ts'
import { ErrorPage } from '../../ui/errors/ErrorPage.tsx'
import { TestErrorThrower } from '../debug/TestErrorThrower.tsx'
import { GridViewPage } from '../project/GridViewPage.tsx'
import { ProjectImagesView } from '../project/ProjectImagesView.tsx'
import { ProjectFrame, ProjectViewRoot } from '../project/ProjectViewRoot.tsx'
import { StartupSplash } from '../start/StartupSplash.tsx'
import { TimeoutErrorPage } from '../start/TimeoutErrorPage.tsx'

/**
 * Made once when the module loads, so both ingest routes use the same element and differ only in
 * their path. Its one prop does not depend on a render; a prop that needed state or a hook would
 * force the element to be created inside AppRoutes.
 */
const ingestPage = <IngestPage createProject={createProjectFromCards} />

/** Loaded only when needed, because most starts do not show it. */
const OnboardingLayout = lazy(async () => ({
  default: (await import('../../onboarding/firstStart/OnboardingLayout.tsx')).OnboardingLayout,
}))

/**
 * Routes picks the most specific match whatever the order, so `*` catches just the paths that no
 * other route takes, and renders nothing for them. A route without a path adds a frame but no URL
 * segment. The loupe and scenes routes have a null element because their parent,
 * ProjectImagesView, does the drawing for both; it stays mounted when the user goes from one to
 * the other. Suspense has no fallback here, so the area is empty until the onboarding code has
 * arrived.
 */
export function AppRoutes() {
  return (
    <Routes>
      <Route path={routes.startup} element={<StartupSplash />} />
      <Route path={routes.authLanding} element={<AuthLandingPage />} />
      <Route path={routes.login} element={<LoginPage />} />
      <Route path={routes.authNoInternet} element={<NoInternetPage />} />
      <Route path="/project" element={<ProjectViewRoot />}>
        <Route path={routes.projectOpenGridView} element={<GridViewPage />} />
        <Route element={<ProjectImagesView />}>
          <Route path={routes.projectOpenLoupeView} element={null} />
          <Route path={routes.projectOpenScenesView} element={null} />
        </Route>
      </Route>
      <Route path={routes.projectsHome} element={<ProjectsHomePage />} />
      <Route path="/project/new" element={<NewProjectPage />}>
        <Route path={routes.newProjectSource} element={<ProjectSourcePage />} />
        <Route path={routes.newProjectName} element={<NewProjectNameForm />} />
        <Route path={routes.newProjectShootType} element={<ShootTypePage />} />
        <Route path={routes.newProjectSuggestIngest} element={<SuggestIngestPage />} />
      </Route>
      <Route path={routes.stylesHome} element={<ProfilesHomePage />} />
      <Route path={routes.profilesPreviews} element={<ProfilesPreviewsPage />} />
      <Route element={<NewProfileLayout />}>
        <Route path={routes.newProfileName} element={<NewProfileNameStep />} />
        <Route path={routes.newAutomaticProfileBuilder} element={<AutomaticProfileBuilderPage />} />
        <Route path={routes.newProfileTraining} element={<StyleTrainingPage />} />
        <Route path={routes.newProfileCatalogSelection} element={<StyleBuilderGate />} />
        <Route path={routes.profileModification} element={<StyleBuilderGate />} />
      </Route>
      <Route path={routes.newIngestion} element={ingestPage} />
      <Route path={routes.projectIngest} element={ingestPage} />
      <Route path="/debug/generate-error" element={<TestErrorThrower kind="standard" />} />
      <Route path="/debug/generate-promise-error" element={<TestErrorThrower kind="uncaught-promise" />} />
      <Route path={routes.importing} element={<ImportingPage />} />
      <Route
        element={
          <>
            <ProjectThatOpens />
            <IngestionsViewFrame>
              <Outlet />
            </IngestionsViewFrame>
          </>
        }
      >
        <Route path={routes.ingestProgress} element={<IngestProgressPage />} />
      </Route>
      <Route
        path="/onboarding/*"
        element={
          <Suspense>
            <OnboardingLayout />
          </Suspense>
        }
      />
      <Route path={routes.deprecatedVersion} element={<DeprecatedVersionPage />} />
      <Route path={routes.deprecatedPrototype} element={<DeprecatedPrototypeNotice />} />
      <Route
        path={routes.errorPage}
        element={<ErrorPage timeoutPage={errorCode => <TimeoutErrorPage errorCode={errorCode} />} />}
      />
      <Route path="*" element={null} />
    </Routes>
  )
}

/** The project behind another page. It prepares the first photographs for the place where they will appear. */
const ProjectBehind = () => (
  <div inert className="isolate h-full">
    <ProjectFrame>
      <ProjectImagesView />
    </ProjectFrame>
  </div>
)

/** Shown when all photographs have been copied. */
const ProjectThatOpens = () => useSelector(selectActiveProjectId) !== null && <ProjectBehind />

/**
 * Mounts the project without asking whether one is active, unlike ProjectThatOpens, which renders
 * nothing while the id is null. The cover comes later in the document and is positioned over the
 * whole area with its own background, so it is painted above the project. `isolate` on
 * ProjectBehind keeps each z-index inside the project within its own stacking context; without it,
 * a raised element there could appear above the title.
 */
function ImportingPage() {
  return (
    <>
      <ProjectBehind />
      <div className="absolute inset-0 bg-arcticFox dark:bg-tui">
        <ImportProgressTitle />
      </div>
    </>
  )
}
