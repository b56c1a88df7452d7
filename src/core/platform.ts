/** Texts, keys and menus know two kinds of machine: whatever is no Mac follows Windows. */
export const platform: 'macOS' | 'windows' =
  globalThis.tessaryApi?.environment?.platform ??
  (globalThis.navigator?.platform.startsWith('Mac') ? 'macOS' : 'windows') // the gallery has no main process

/** Builds for the maker's own people. */
export const isInHouseBuild = (): boolean => /\.(dev|internal)$/.test(globalThis.tessaryApi?.environment.bundleId ?? '')
