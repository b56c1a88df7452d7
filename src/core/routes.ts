/** Paths of the screens that others lead to. */
export const routes = {
  startup: '/startup',
  authLanding: '/auth-landing',
  login: '/login',
  authNoInternet: '/auth-no-internet',
  projectsHome: '/projects',
  stylesHome: '/profiles',
  profilesPreviews: '/profiles-previews',
  newProfileName: '/profiles/new/name',
  newAutomaticProfileBuilder: '/profiles/new/automatic',
  newProfileCatalogSelection: '/profiles/new/:id/catalog-selection',
  newProfileTraining: '/profiles/new/:id/training',
  profileModification: '/profiles/modify/:id/catalog-selection',
  projectOpenLoupeView: '/project/loupe',
  projectOpenGridView: '/project/grid',
  projectOpenScenesView: '/project/scenes',
  projectIngest: '/project/ingest',
  newProjectSource: '/project/new/source',
  newProjectName: '/project/new/name',
  newProjectShootType: '/project/new/shoot-type',
  newProjectSuggestIngest: '/project/new/suggest-ingest',
  newIngestion: '/project/new/ingest',
  importing: '/importing',
  ingestProgress: '/ingestions/:projectId',
  deprecatedVersion: '/deprecated-version',
  deprecatedPrototype: '/deprecated-prototype',
  errorPage: '/error-page',
} as const

/** The ways to look at the photographs of the open project. */
export type ProjectView = 'grid' | 'scenes' | 'loupe'
/** Returns the route of a view of the open project. */
export const viewRoute = (view: ProjectView): string => VIEWS[view]
const VIEWS: Record<ProjectView, string> = {
  grid: routes.projectOpenGridView,
  scenes: routes.projectOpenScenesView,
  loupe: routes.projectOpenLoupeView,
}
const PROJECT_VIEWS: readonly string[] = [
  routes.projectOpenLoupeView,
  routes.projectOpenGridView,
  routes.projectOpenScenesView,
]
/** Whether a path shows the photographs of the open project. */
export const isProjectViewRoute = (path: string) => PROJECT_VIEWS.includes(path)

const BEFORE_THE_APP = [
  '/login',
  '/auth',
  '/auth-landing',
  '/auth-no-internet',
  '/account-information',
  '/startup',
  '/deprecated-version',
  '/deprecated-prototype',
]

/** Whether the user is signed in and set up, so that tabs, menus and prompts may show. */
export const isAppRoute = (path: string) => !BEFORE_THE_APP.includes(path) && !path.startsWith('/onboarding')
/** Whether the photographer is at work, so that folders and links may open. */
export const isWorkRoute = (path: string) => isAppRoute(path) && path !== routes.errorPage
const HOMES: readonly string[] = [routes.newProjectSource, routes.projectsHome, routes.stylesHome]
/** Whether a screen shows no shoot: a folder dropped here becomes one. */
export const isHomeRoute = (path: string) => HOMES.includes(path)
/** The error page's code when no engine runs any more. Without one, nothing works on any screen. */
export const ENGINE_GIVEN_UP = 'ERR105'
/** Whether the only way on from a screen is a restart, or another version. */
export const isFinal = ({ pathname, state }: { pathname: string; state?: unknown }) =>
  pathname === routes.deprecatedVersion ||
  pathname === routes.deprecatedPrototype ||
  (pathname === routes.errorPage && (state as { errorCode?: string } | undefined)?.errorCode === ENGINE_GIVEN_UP)
