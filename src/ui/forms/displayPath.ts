/** Returns a path as the photographer knows it: volumes by their name, without the folder in which macOS keeps them. */
export function normalizeDisplayPath(path: string): string {
  const isRooted = path.startsWith('/')
  const bare = path.replace(/^\//, '').replace(/\/$/, '')
  if (bare.split('/')[0] === 'Volumes') return bare.replace('Volumes', '')
  return isRooted ? `/${bare}` : bare
}

/** Shortens a path. It keeps the first and the last folder, and as many in between as fit, starting from the end. */
export function shortenPath(path: string, maxLength: number): string {
  if (path.length <= maxLength) return path
  const separator = path.includes('/') ? '/' : '\\'
  const [root] = path.match(/^(\\\\|\/)?/)! // network folders on Windows begin with two backslashes
  const segments = path.split(separator).filter(Boolean)
  const first = segments.shift()!
  const last = segments.pop()
  const kept = last === undefined ? [] : [last]
  while (segments.length) {
    const next = [segments.pop()!, ...kept]
    if ([first, ...next].join(separator).length >= maxLength) {
      kept.unshift('...')
      break
    }
    kept.unshift(next[0]!)
  }
  return root + [first, ...kept].join(separator)
}
