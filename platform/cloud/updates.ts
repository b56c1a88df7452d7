import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { UpdateFeed } from './contract.ts'
import type { createSigner } from './signing.ts'

/**
 * Serves the folder `updates` of the data folder. It contains a folder for each application name, with feeds and the
 * builds that they offer. The feeds are signed when they are sent. Without a feed, the running version counts as the
 * newest.
 */
export function createUpdates(
  dataFolder: string,
  version: string,
  { signFeed }: Pick<ReturnType<typeof createSigner>, 'signFeed'>,
) {
  // JSON is also valid YAML, which generic update clients read.
  const nothingNew: UpdateFeed = { version, files: [], path: '', sha512: '', releaseDate: new Date().toISOString() }

  return async (pathname: string, response: ServerResponse): Promise<void> => {
    const [, application, name] = /^\/updates\/([\w-][\w.-]*)\/([\w-][\w.+-]*)$/.exec(pathname) ?? []
    const file = application && name ? join(dataFolder, 'updates', application, name) : ''
    const size = file ? (await stat(file).catch(() => null))?.size : undefined
    const isFeed = name?.endsWith('.yml')
    if (size !== undefined && isFeed) {
      const feed = JSON.parse(await readFile(file, 'utf8')) as UpdateFeed
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(signFeed(feed)))
    } else if (size !== undefined) {
      response.writeHead(200, { 'content-length': size })
      await pipeline(createReadStream(file), response)
    } else if (isFeed) {
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(nothingNew))
    } else response.writeHead(404).end()
  }
}
