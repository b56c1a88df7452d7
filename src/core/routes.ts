/** Every screen that others lead to. */
export const routes = {
  startup: '/startup',
  authLanding: '/auth-landing',
  login: '/login',
  authNoInternet: '/auth-no-internet',
  projectsHome: '/projects',
  projectOpenLoupeView: '/project/loupe',
  deprecatedVersion: '/deprecated-version',
  deprecatedPrototype: '/deprecated-prototype',
  errorPage: '/error-page',
} as const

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

/** Signed in and set up: tabs, menus and prompts have their place. */
export const isAppRoute = (path: string) => !BEFORE_THE_APP.includes(path) && !path.startsWith('/onboarding')
export const isDeprecatedVersionRoute = (path: string) => path === '/deprecated-version'
