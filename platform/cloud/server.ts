/*
 * Builds the cloud's parts around one shared data store and puts a single HTTP server in front of
 * them. An HTTP request may first be cut off or delayed by the switches, then passes `mayAsk` and
 * is matched in a fixed order: uploads, API operations, flags, metrics, configuration, updates and
 * at last the site. WebSocket upgrades take a separate path with their own check and end in
 * `serveEvents`. What `answer` throws arrives in one catch block, where a `Refusal` keeps its own
 * status and other errors become the general fault.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo, ListenOptions } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { WebSocketServer } from 'ws'
import { createAccounts, createApi, Refusal } from './api.ts'
import {
  APPLICATION_ORIGIN,
  type AppConfig,
  DEPRECATED_VERSION_HEADER,
  ErrorCode,
  type OperationName,
  operations,
} from './contract.ts'
import { openCloudData, type User } from './data.ts'
import { serveEvents } from './events.ts'
import { followFlags } from './flags.ts'
import { mayAsk } from './guard.ts'
import { createSigner } from './signing.ts'
import { createSite } from './site/site.ts'
import { createSupportPacks } from './supportPacks.ts'
import { followSwitches } from './switches.ts'
import { createTokens } from './tokens.ts'
import { createUpdates } from './updates.ts'

const LARGEST_BODY = 4 * 1024 * 1024
/**
 * The `ws` library raises an error on a socket that receives a larger message, and `serveEvents`
 * then terminates that connection.
 */
const LARGEST_EVENT = 1024 * 1024

/** Starts the cloud's server for this machine only. */
export async function startServer(dataFolder: string, version: string, place: ListenOptions) {
  const data = openCloudData(dataFolder)
  const switches = followSwitches(dataFolder)
  const flags = followFlags(dataFolder)
  const tokens = createTokens(data, () => switches().tokenLifetimeSeconds)
  const accounts = createAccounts(data)
  // Passed as a function because `address` gets its value only after the server listens. Calling
  // it earlier would throw a ReferenceError.
  const packs = createSupportPacks(dataFolder, () => address)
  const api = createApi(data, tokens, accounts, packs)
  const serveSite = createSite(data, tokens, accounts)
  const signer = createSigner(dataFolder)
  const sendUpdate = createUpdates(dataFolder, version, signer)
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_EVENT })

  const server = createServer(async (request, response) => {
    try {
      if (switches().unreachable) return request.destroy()
      if (switches().delayMs) await sleep(switches().delayMs)
      await answer(request, response)
    } catch (error) {
      if (request.destroyed && !request.complete) return // the connection was closed
      if (!(error instanceof Refusal)) console.error(`${request.method} ${pathOf(request)} failed:`, error)
      const { status, code, message } = error instanceof Refusal ? error : fault
      // Once the headers are out, the status cannot change any more. Breaking the connection at
      // least shows the client that the answer is incomplete.
      if (response.headersSent) response.destroy()
      else sendJson(response, status, { errors: [{ status, code, title: message }] })
    }
  })
  server.on('upgrade', (request, socket, head) => {
    // After an upgrade the HTTP server no longer handles errors of this socket, so a reset during
    // the handshake would otherwise be an uncaught exception.
    socket.on('error', () => socket.destroy())
    if (switches().unreachable) return socket.destroy()
    // Browsers do not apply CORS to WebSocket handshakes, so the guard must be asked here too. For
    // a permitted request to the right path the expression is `false`, and the handshake goes on.
    const status = !mayAsk(request.headers) ? '403 Forbidden' : pathOf(request) !== '/api/events/rt' && '404 Not Found'
    if (status) return socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`)
    sockets.handleUpgrade(request, socket, head, events => serveEvents(events, data, tokens, switches))
  })

  server.listen(place)
  // Rejects if the server reports an error first, such as a port in use, so `startServer` fails
  // instead of waiting.
  await once(server, 'listening')
  // Asked of the server because `place` may hold port 0 or an open file instead of the final
  // number.
  const { port } = server.address() as AddressInfo
  data.setSetting('port', String(port))
  const address = `http://127.0.0.1:${port}`
  return {
    address,
    updateKey: signer.publicKey,
    async end() {
      // `closeAllConnections` leaves upgraded sockets alone, and `server.close` would wait for
      // them, so they are ended first. The data closes last.
      for (const socket of sockets.clients) socket.terminate()
      server.closeAllConnections()
      await new Promise(resolve => server.close(resolve))
      data.close()
    },
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!mayAsk(request.headers)) throw new Refusal(403, 'forbidden', 'Only Orvelle Tessary may ask here')
    // Set before anything below can throw, because the application's page could not read an error
    // answer without these headers. They also serve the preflight answered in the next step.
    if (request.headers.origin === APPLICATION_ORIGIN) allowApplication(response)
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()

    const url = new URL(request.url!, address)
    const upload = /^\/uploads\/([\w-]+)$/.exec(url.pathname)
    if (upload && request.method === 'PUT')
      return void response.writeHead(await packs.receive(upload[1]!, request)).end()
    if (url.pathname.startsWith('/api/')) return answerOperation(request, response, url)
    if (url.pathname === '/flags') return sendJson(response, 200, { toggles: flags() })
    if (url.pathname === '/flags/client/metrics') return void response.writeHead(202).end()
    if (url.pathname === '/app-config.json') return sendJson(response, 200, {} satisfies AppConfig)
    if (url.pathname.startsWith('/updates/')) return sendUpdate(url.pathname, response)

    const isForm = request.method === 'POST'
    await serveSite(
      {
        method: request.method!,
        url,
        cookies: request.headers.cookie ?? '',
        languages: request.headers['accept-language'],
        fields: new URLSearchParams(isForm ? await readBody(request) : ''),
      },
      response,
    )
  }

  async function answerOperation(request: IncomingMessage, response: ServerResponse, url: URL): Promise<void> {
    const found = findOperation(request.method!, url.pathname.slice('/api'.length))
    if (!found) throw new Refusal(404, 'unknown-operation', 'There is no such operation')
    const operation = operations[found.name]
    const status = switches().status?.[found.name]
    if (status) throw new Refusal(status, 'switched', 'A test wants this answer')

    const token = bearer(request)
    const signsIn = found.name === 'getWebToken'
    // A function, so that the link token is looked up only if the operation needs a user and the
    // token is no `app` token. Operations other than `getWebToken` and `getUser` do not accept
    // link tokens at all.
    const byLink = () =>
      signsIn || found.name === 'getUser' ? tokens.findUserOnce('link', token, { signsIn }) : undefined
    const user = operation.signedIn ? (tokens.findUser('app', token) ?? byLink()) : undefined
    if (operation.signedIn && !user) throw new Refusal(401, ErrorCode.invalidToken, 'Sign in again')
    if (switches().deprecatedVersion) response.setHeader(DEPRECATED_VERSION_HEADER, 'true')
    // Read only after the sign-in check, so a request refused with 401 never has its body parsed.
    // Operations with another method than GET must send `data.attributes`.
    const body = operation.method === 'GET' ? undefined : parseBody(await readBody(request))
    const input = { body, params: found.params, query: Object.fromEntries(url.searchParams) }
    // The cast gives up the link between an operation and its input type. Only the presence of
    // `attributes` has been checked by now, not what they hold.
    const handler = api[found.name] as (input: unknown, user?: User) => unknown
    sendJson(response, 200, await handler(input, user))
  }
}

const fault = { status: 500, code: 'fault', message: 'The cloud on this computer failed. Its log says why.' }

/** Returns the path without the query, which may contain a token or a secret. */
const pathOf = (request: IncomingMessage) => request.url!.split('?')[0]!.replace(/^\/uploads\/.*/, '/uploads/…')
const bearer = (request: IncomingMessage) => /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1]

/**
 * Turns each path template into a pattern with named groups: `/things/:id` becomes
 * `/things/(?<id>[^/]+)`, so `/things/42` yields `{ id: '42' }`. A parameter cannot span a slash
 * and stays percent-encoded. The first match in the order of `operations` wins.
 */
function findOperation(method: string, path: string) {
  for (const name of Object.keys(operations) as OperationName[]) {
    if (operations[name].method !== method) continue
    const pattern = operations[name].path.replace(/:(\w+)/g, '(?<$1>[^/]+)')
    const match = new RegExp(`^${pattern}$`).exec(path)
    if (match) return { name, params: { ...match.groups } }
  }
  return undefined
}

function allowApplication(response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', APPLICATION_ORIGIN)
  response.setHeader('Vary', 'Origin')
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PATCH')
  response.setHeader(
    'Access-Control-Allow-Headers',
    'authorization, content-type, accept, cache-control, if-none-match',
  )
  // Scripts of another origin can read only a few basic headers unless the others are named here.
  response.setHeader('Access-Control-Expose-Headers', `${DEPRECATED_VERSION_HEADER}, etag`)
  response.setHeader('Access-Control-Allow-Private-Network', 'true')
  response.setHeader('Access-Control-Max-Age', '7200')
}

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request) {
    // `size` counts bytes and is compared before the chunk is kept: a body of exactly 4,194,304
    // bytes passes, one byte more does not.
    if ((size += chunk.length) > LARGEST_BODY) throw new Refusal(413, 'too-large', 'The request is too large')
    chunks.push(chunk)
  }
  // Joined before decoding, because a character of several bytes may be split between two chunks.
  return Buffer.concat(chunks).toString()
}

function parseBody(text: string): { data: { attributes: object } } {
  try {
    const body = JSON.parse(text)
    // For `null` or `{}` this access throws, and the empty catch leads to the same 400 as broken
    // JSON. An array would pass as `attributes`.
    if (body.data.attributes && typeof body.data.attributes === 'object') return body
  } catch {}
  throw new Refusal(400, 'malformed', 'The request holds no data with attributes')
}

function sendJson(response: ServerResponse, status: number, content: unknown): void {
  // `writeHead` keeps headers set earlier with `setHeader`, such as those of `allowApplication`.
  response.writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' })
  response.end(JSON.stringify(content))
}
