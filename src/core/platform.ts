/** The platform that texts, keys and menus follow. Any machine other than a Mac counts as Windows. */
export const platform: 'macOS' | 'windows' =
  globalThis.tessaryApi?.environment?.platform ??
  (globalThis.navigator?.platform.startsWith('Mac') ? 'macOS' : 'windows') // the gallery has no main process

/** Whether this build is for the company's own staff. */
export const isInHouseBuild = (): boolean => /\.(dev|internal)$/.test(globalThis.tessaryApi?.environment.bundleId ?? '')
