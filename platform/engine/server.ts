import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { answerImages } from './answers/images.ts'
import { answerMachine } from './answers/machine.ts'
import { answerProjects } from './answers/projects.ts'
import { PICTURE_HEADERS } from './contract.ts'
import type { Engine } from './engine.ts'
import { type PictureRequest, pictureRoutes, servePicture } from './pictureServer.ts'
import { Refusal } from './refusal.ts'
import { type Answers, match, Reply, readQuery, routes } from './router.ts'

/** The only page that may ask. Anything else would let any web site that the user opens read the photographs. */
const PAGE = 'http://tessary.localhost'
const LARGEST_BODY = 64 * 1024 * 1024

export function createEngineServer(engine: Engine): Server {
  const answers: Answers = { ...answerMachine(engine), ...answerProjects(engine), ...answerImages(engine) }
  return createServer(async (request, response) => {
    for (const [name, value] of Object.entries(sharedHeaders)) response.setHeader(name, value)
    try {
      if (!mayAsk(request)) throw new Refusal(403, 'Only the application may ask')
      await answer(engine, answers, request, response)
    } catch (error) {
      refuse(response, error)
    }
  })
}

const sharedHeaders = {
  'Access-Control-Allow-Origin': PAGE,
  Vary: 'Origin',
  'Access-Control-Expose-Headers': PICTURE_HEADERS.join(', '),
}
const preflightHeaders = {
  'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
  'Access-Control-Allow-Headers': 'authorization, content-type, accept, orvelle-account-id',
  'Access-Control-Max-Age': '600',
}

export function mayAsk({ headers }: IncomingMessage): boolean {
  return /^(localhost|127\.0\.0\.1)(:\d+)?$/.test(headers.host ?? '') && (headers.origin ?? PAGE) === PAGE
}

async function answer(
  engine: Engine,
  answers: Answers,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const method = request.method ?? 'GET'
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost')
  if (method === 'OPTIONS') return void response.writeHead(204, preflightHeaders).end()
  if (method === 'GET' && pathname === '/events') return engine.events.listen(request, response)
  const picture = match(pictureRoutes, method, pathname)
  if (picture) {
    const wanted = { ...picture, query: readQuery(searchParams) } as unknown as PictureRequest
    return await servePicture(engine, wanted, response)
  }

  const operation = match(routes, method, pathname)
  const handle = operation && (answers[operation.name as keyof Answers] as (input: unknown) => unknown)
  if (!handle) throw new Refusal(501, 'This engine cannot do that yet', { detail: `${method} ${pathname}` })
  const body = method === 'GET' || method === 'DELETE' ? undefined : await readBody(request)
  const given = await handle({ params: operation.params, query: readQuery(searchParams), body })
  if (isStream(given)) return await stream(given, response)
  const { status, body: document } = given instanceof Reply ? given : { status: 200, body: given ?? {} }
  if (document === undefined) response.writeHead(status).end()
  else response.writeHead(status, { 'Content-Type': 'application/vnd.api+json' }).end(JSON.stringify(document))
}

function isStream(given: unknown): given is AsyncIterable<string> {
  return !!given && typeof given === 'object' && Symbol.asyncIterator in given
}

async function stream(parts: AsyncIterable<string>, response: ServerResponse): Promise<void> {
  response.writeHead(200, { 'Content-Type': 'application/vnd.api+json' })
  for await (const part of parts) {
    if (response.destroyed) return
    if (!response.write(part)) await new Promise(resolve => response.once('drain', resolve).once('close', resolve))
  }
  response.end()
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
    return JSON.parse(Buffer.concat(parts).toString('utf8'))
  } catch {
    throw new Refusal(400, 'The request is not valid JSON')
  }
}

function refuse(response: ServerResponse, error: unknown): void {
  if (!(error instanceof Refusal)) console.error('A request failed:', error)
  if (response.headersSent) return void response.destroy()
  const { status, errors } =
    error instanceof Refusal ? error : new Refusal(503, 'The engine could not do that', { detail: String(error) })
  response.writeHead(status, { 'Content-Type': 'application/vnd.api+json' }).end(JSON.stringify({ errors }))
}
