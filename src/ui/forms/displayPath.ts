/** A path as the photographer reads it: volumes by their name, without the folder that macOS keeps them in. */
export function normalizeDisplayPath(path: string): string {
  const isRooted = path.startsWith('/')
  const bare = path.replace(/^\//, '').replace(/\/$/, '')
  if (bare.split('/')[0] === 'Volumes') return bare.replace('Volumes', '')
  return isRooted ? `/${bare}` : bare
}

/** Keeps the first folder, the last one, and of those between as many as fit, the nearest to the end first. */
export function shortenPath(path: string, maxLength: number): string {
  if (path.length <= maxLength) return path
  const separator = path.includes('/') ? '/' : '\\'
  const [root] = path.match(/^(\\\\|\/)?/)! // folders in the network of Windows begin with two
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
