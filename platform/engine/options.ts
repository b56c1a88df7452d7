import { mkdirSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { parseArgs } from 'node:util'

/** What the engine is told when it starts. Folders that are missing are made. */
export interface Options {
  database: string
  /** An address, or a socket that the application has opened: then it keeps the port when this engine ends. */
  listen: { host: string; port: number } | { fd: number }
  /** Previews and thumbnails, a folder for each project. */
  cachePath: string
  coverCachePath: string
  /** What is known of catalogs, below `derived-data`. */
  editPath: string
  logPath: string
  /** The colour profile of the screen, if it has one that the browser does not heed. */
  screenProfile: string
  /** What addresses begin with when the application asks. */
  secret: string
}

const names = [
  'database',
  'address',
  'cache-path',
  'cover-cache-path',
  'ai-thumbs-path',
  'log-path',
  'run-id',
  'screen-profile',
  'edit-workspace-dir',
  'edit-services-base-url',
  'edit-resources-base-url',
] as const

export function readOptions(args: string[]): Options {
  // An option may stand without its value, and later versions may pass more of them: neither is an error.
  const { values } = parseArgs({
    args,
    strict: false,
    options: Object.fromEntries(names.map(name => [name, { type: 'string' as const }])),
  })
  const text = (name: (typeof names)[number], otherwise: string) => {
    const value = values[name]
    return typeof value === 'string' && value ? value : otherwise
  }
  const [host = '', port = ''] = text('address', '127.0.0.1:33003').split(':')
  if (host !== '127.0.0.1') throw new Error(`The engine listens on 127.0.0.1 only, not on ${host}`)
  if (!/^\d{1,5}$/.test(port) || Number(port) > 65535) throw new Error(`"${port}" is not a port`)
  // In the environment, which other users cannot read as they can the options. The programs started here get neither.
  const { QUORRIN_SECRET: secret, QUORRIN_SOCKET: socket } = process.env
  if (!secret) throw new Error('QUORRIN_SECRET is missing: the engine answers only those who know it')
  for (const name of ['QUORRIN_SECRET', 'QUORRIN_SOCKET']) delete process.env[name]
  const options = {
    database: resolve(text('database', 'data.db')),
    listen: socket ? { fd: Number(socket) } : { host, port: Number(port) },
    cachePath: resolve(text('cache-path', 'previewCache')),
    coverCachePath: resolve(text('cover-cache-path', 'coverCache')),
    editPath: resolve(text('edit-workspace-dir', 'edit')),
    logPath: resolve(text('log-path', '.')),
    screenProfile: resolve(text('screen-profile', 'screen.icc')),
    secret,
  }
  for (const folder of [dirname(options.database), options.cachePath, options.coverCachePath, options.logPath])
    mkdirSync(folder, { recursive: true })
  return options
}
