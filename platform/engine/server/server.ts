import { rm } from 'node:fs/promises'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { isDamaged } from '../../damaged.ts'
import { answerCatalogs } from '../answers/catalogs.ts'
import { answerEdits } from '../answers/edits.ts'
import { answerFiles } from '../answers/files.ts'
import { answerImages } from '../answers/images.ts'
import { answerIngest } from '../answers/ingest.ts'
import { answerMachine } from '../answers/machine.ts'
import { answerPeople } from '../answers/people.ts'
import { answerProjects } from '../answers/projects.ts'
import { answerStyles } from '../answers/styles.ts'
import { answerTraining } from '../answers/training.ts'
import { type Operation, type Operations, operations, PICTURE_HEADERS } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { problemOf } from '../files/problems.ts'
import { isDiskFull, Refusal } from '../requests/refusal.ts'
import { type Answers, match, Reply, readQuery, routes, type Wait } from '../requests/router.ts'
import { PAGE, readAuthorizedPath } from './guard.ts'
import { pictureRoutes, servePicture } from './pictureServer.ts'
import { acceptSockets } from './sockets.ts'
import { answerForTest, applySwitches, areSwitchesOn, type Switches } from './switches.ts'

const LARGEST_BODY = 64 * 1024 * 1024
/** The most bytes that may wait for a slow reader. */
const LARGEST_BACKLOG = 8 * 1024 * 1024
const JSON_TYPE = { 'Content-Type': 'application/vnd.api+json' }

export function createEngineServer(engine: Engine, secret: string): Server {
  const answers: Answers = {
    ...answerMachine(engine),
    ...answerProjects(engine),
    ...answerImages(engine),
    ...answerPeople(engine),
    ...answerFiles(engine),
    ...answerIngest(engine),
    ...answerCatalogs(engine),
    ...answerStyles(engine),
    ...answerEdits(engine),
    ...answerTraining(engine),
  }
  const server = createServer(async (request, response) => {
    response.setHeaders(sharedHeaders)
    try {
      const asked = readAuthorizedPath(request, secret)
      if (asked === undefined) throw new Refusal(403, 'Only the application may ask')
      await answer(engine, answers, { request, asked }, response)
    } catch (error) {
      refuse(response, error)
      if (isDamaged(error)) engine.database.giveUp(error)
    }
  })
  server.keepAliveTimeout = 60_000 // a rating must not meet a connection that is just being closed
  acceptSockets(server, engine, secret)
  return server
}

const sharedHeaders = new Map([
  ['Access-Control-Allow-Origin', PAGE],
  ['Access-Control-Expose-Headers', PICTURE_HEADERS.join(', ')],
  ['Cache-Control', 'no-store'], // the browser would store the addresses, and with them the secret, on the disk
  ['Vary', 'Origin'],
])
const preflightHeaders = {
  'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
  'Access-Control-Allow-Headers': 'authorization, content-type, accept, orvelle-account-id',
  'Access-Control-Max-Age': '600',
}

async function answer(
  engine: Engine,
  answers: Answers,
  { request, asked }: { request: IncomingMessage; asked: string },
  response: ServerResponse,
) {
  const method = request.method ?? 'GET'
  const { pathname, searchParams } = readAddress(asked)
  if (method === 'OPTIONS') return void response.writeHead(204, preflightHeaders).end()
  const address = `${method} ${pathname}`
  if (areSwitchesOn && address === 'POST /_test') {
    await applySwitches(engine, (await readBody(request)) as Switches)
    return void response.writeHead(204).end()
  }
  const picture = match(pictureRoutes, method, pathname)
  const operation = picture ? undefined : match(routes, method, pathname)
  if (areSwitchesOn && (await answerForTest([(picture ?? operation)?.name, address], response))) return
  if (address === 'GET /events') return engine.events.listen(request, response)
  if (picture) {
    const body = method === 'POST' ? await readBody(request) : undefined
    return await servePicture(engine, picture, searchParams, response, body)
  }

  const handle = operation && (answers[operation.name as keyof Answers] as (input: unknown, wait: Wait) => unknown)
  if (!handle) throw new Refusal(501, 'This engine cannot do that yet', { detail: address })
  const { isLarge }: Operation<never, unknown> = operations[operation.name as keyof Operations]
  const kept = isLarge ? await engine.exchange.keep(request) : undefined
  const body = kept ?? (method === 'GET' || method === 'DELETE' ? undefined : await readBody(request))
  const input = { params: operation.params, query: readQuery(searchParams), body }
  const wait: Wait = {
    get isOver() {
      return response.destroyed
    },
  }
  const given = await Promise.try(handle, input, wait).finally(() => kept && rm(kept, { force: true }))
  if (isStream(given)) return await stream(given, response)
  const { status, body: document } = given instanceof Reply ? given : { status: 200, body: given ?? {} }
  if (document === undefined) response.writeHead(status).end()
  else response.writeHead(status, JSON_TYPE).end(JSON.stringify(document))
}

function readAddress(url: string): URL {
  try {
    return new URL(url, 'http://localhost')
  } catch {
    throw new Refusal(400, 'The address cannot be read')
  }
}

async function readBody(request: IncomingMessage): Promise<unknown> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request as AsyncIterable<Buffer>) {
    if ((size += part.length) > LARGEST_BODY) throw new Refusal(413, 'The request is too large')
    parts.push(part)
  }
  if (!size) return {}
  try {
    const body: unknown = JSON.parse(Buffer.concat(parts).toString('utf8'))
    if (body && typeof body === 'object') return body
  } catch {}
  throw new Refusal(400, 'The request is not valid JSON')
}

function isStream(given: unknown): given is AsyncIterable<string | Buffer> {
  return !!given && typeof given === 'object' && Symbol.asyncIterator in given
}

async function stream(parts: AsyncIterable<string | Buffer>, response: ServerResponse): Promise<void> {
  response.writeHead(200, JSON_TYPE)
  for await (const part of parts) {
    if (response.destroyed) return
    response.write(part)
    if (response.writableLength > LARGEST_BACKLOG)
      await new Promise(resolve => response.once('drain', resolve).once('close', resolve))
  }
  response.end()
}

function refuse(response: ServerResponse, error: unknown): void {
  if (!(error instanceof Refusal)) console.error('A request failed:', error)
  if (response.headersSent) return void response.destroy()
  const title = isDiskFull(error) ? 'The disk is full' : 'The engine could not do that'
  const { status, errors, message, plain } =
    error instanceof Refusal
      ? error
      : new Refusal(503, title, { detail: String(error), meta: { problem: problemOf(error) } })
  if (plain) response.writeHead(status, { 'Content-Type': 'text/plain' }).end(message)
  else response.writeHead(status, JSON_TYPE).end(JSON.stringify({ errors }))
}
