import type { HostPath } from '../api.ts'

/**
 * The path operations that the page uses, by the rules of the machine. The function is sent to the page as text, so it
 * uses nothing from outside.
 */
export function hostPath(windows: boolean): HostPath {
  const sep = windows ? '\\' : '/'
  const split = (path: string) => path.split(windows ? /[\\/]+/ : /\/+/)
  const rootOf = (path: string) => {
    if (!windows) return path.startsWith('/') ? '/' : ''
    const share = /^[\\/]{2}[^\\/]+[\\/]+[^\\/]+[\\/]?/.exec(path)?.[0]
    return share ?? /^([a-z]:)?[\\/]?/i.exec(path)![0]
  }
  const trim = (path: string) => path.slice(rootOf(path).length).replace(windows ? /[\\/]+$/ : /\/+$/, '')
  const same = (a: string, b: string) => (windows ? a.toLowerCase() === b.toLowerCase() : a === b)

  const basename = (path: string, suffix = '') => {
    const name = split(trim(path)).at(-1)!
    return suffix && name !== suffix && name.endsWith(suffix) ? name.slice(0, -suffix.length) : name
  }
  const dirname = (path: string) => {
    const root = rootOf(path)
    const rest = trim(path)
    const folder = rest.slice(0, rest.length - basename(path).length).replace(windows ? /[\\/]+$/ : /\/+$/, '')
    return root + folder || '.'
  }
  const extname = (path: string) => {
    const name = basename(path)
    const dot = name === '..' ? 0 : name.lastIndexOf('.')
    return dot > 0 ? name.slice(dot) : ''
  }
  const normalise = (path: string) => {
    const root = rootOf(path)
    const parts: string[] = []
    for (const part of split(path.slice(root.length))) {
      if (part === '..' && parts.length && parts.at(-1) !== '..') parts.pop()
      else if (part && part !== '.' && !(part === '..' && /[\\/]$/.test(root))) parts.push(part)
    }
    const end = parts.length && (windows ? /[\\/]$/ : /\/$/).test(path) ? sep : ''
    return (windows ? root.replaceAll('/', sep) : root) + parts.join(sep) + end || '.'
  }
  return {
    sep,
    join: (...parts) => normalise(parts.filter(Boolean).join(sep)),
    dirname,
    basename,
    extname,
    parse: path => {
      const base = basename(path)
      const ext = extname(base)
      const dir = dirname(path)
      return {
        root: rootOf(path),
        dir: dir === '.' && !/^\.[\\/]/.test(path) ? '' : dir,
        base,
        name: base.slice(0, base.length - ext.length),
        ext,
      }
    },
    relative: (from, to) => {
      const [start, goal] = [from, to].map(path => split(trim(normalise(path))).filter(Boolean)) as [string[], string[]]
      if (!same(rootOf(from), rootOf(to))) return to
      let common = 0
      while (common < start.length && common < goal.length && same(start[common]!, goal[common]!)) common++
      return [...start.slice(common).map(() => '..'), ...goal.slice(common)].join(sep)
    },
  }
}
