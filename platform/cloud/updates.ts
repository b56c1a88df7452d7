import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { UpdateFeed } from './contract.ts'

/**
 * Offers what lies in `updates` of the data folder: for each application name a folder with its feeds and the builds that
 * they tell of. Where there is no feed the running version is the newest.
 */
export function createUpdates(dataFolder: string, version: string) {
  // JSON is YAML too, which generic update clients read.
  const nothingNew: UpdateFeed = { version, files: [], path: '', sha512: '', releaseDate: new Date().toISOString() }

  return async (pathname: string, response: ServerResponse): Promise<void> => {
    const [, application, name] = /^\/updates\/([\w-][\w.-]*)\/([\w-][\w.+-]*)$/.exec(pathname) ?? []
    const file = application && name ? join(dataFolder, 'updates', application, name) : ''
    const size = file ? (await stat(file).catch(() => null))?.size : undefined
    if (size !== undefined) {
      response.writeHead(200, { 'content-length': size })
      await pipeline(createReadStream(file), response)
    } else if (name?.endsWith('.yml')) {
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(nothingNew))
    } else response.writeHead(404).end()
  }
}
