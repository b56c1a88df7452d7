import { readdir } from 'node:fs/promises'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import sharp from 'sharp'
import { type AssetResource, PICTURE_HEADERS } from '../../platform/engine/contract.ts'
import { applySettings } from '../../platform/engine/develop/development.ts'
import { makersStyles } from '../../platform/engine/develop/makers.ts'
import { madeUpProject } from '../../test/madeUpProject.ts'

/**
 * Starts a simulated engine with a made-up project of any size, and others of a thousand photographs. It answers at
 * once, so that only the page is measured.
 */
export async function startStandIn(count: number, { others = 9 } = {}) {
  const { project, assets } = madeUpProject(count)
  const describe = (id: string, assetCount: number) => {
    const attributes = {
      ...{ name: `${assetCount} photographs`, path: `/made-up/${id}`, status: project.status, asset_count: assetCount },
      ...{ available: true, read_only: false, generate_previews: true },
      ...{ created_at: project.createdAt, last_accessed: project.lastAccessed },
    }
    return { type: 'project', id, attributes }
  }
  const small = JSON.stringify(madeUpProject(1000).assets)
  const large = JSON.stringify(assets)
  // gives them different ids
  const imagesOf = (id: string) => (id === project.id ? large : small.replace(/"id":"\w\w/g, `"id":"${id.at(-1)}x`))
  const ids = Array.from({ length: others }, (_, other) => `other${other}`)
  const projects = JSON.stringify({ data: [describe(project.id, count), ...ids.map(id => describe(id, 1000))] })
  const previews = await makePictures(2048)
  const thumbs = await makePictures(256)
  const full = await makePictures(6000, 2)
  const withoutStyle = { rotation: 1, 'original-width': 6000, 'original-height': 4000 }
  const indexOf = new Map(assets.data.map(({ id }, index) => [id, index]))
  const streams = new Set<ServerResponse>()

  const server = createServer(async (request, response) => {
    const url = request.url!.replace(/^\/[^/]*|\?.*/g, '') // without the secret of this run
    response.setHeader('access-control-allow-origin', 'http://tessary.localhost')
    response.setHeader('access-control-allow-headers', '*, authorization')
    response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE')
    response.setHeader('access-control-expose-headers', PICTURE_HEADERS.join())
    const [, id = '', kind] = /^\/(?:projects\/\w+\/)?assets\/(\w+)\/(thumb|preview|full)$/.exec(url) ?? []
    const faces = /^\/assets\/(\w+)\/faces$/.exec(url)?.[1]
    const person = /^\/projects\/\w+\/people(?:\/([\w,%]+)\/faces)?$/.exec(url)
    const cover = /^\/projects\/\w*?(\d+)\/cover$/.exec(url)?.[1]
    if (cover) response.end(thumbs[Number(cover) % thumbs.length])
    else if (faces) response.end(JSON.stringify(facesOf(faces)))
    else if (person)
      response.end(
        JSON.stringify({ data: person[1] ? facesOfPeople(decodeURIComponent(person[1]), assets.data) : people }),
      )
    else if (url.endsWith('/preview') && url.includes('/faces/')) response.end(thumbs[0])
    else if (kind) {
      const pictures = { thumb: thumbs, preview: previews, full }[kind]!
      for (const [header, value] of Object.entries(withoutStyle)) response.setHeader(header, value)
      const picture = pictures[(indexOf.get(id) ?? Number.parseInt(id.slice(-4), 16)) % pictures.length]!
      const style = makersStyles.find(({ style }) => request.url!.includes(style.id))
      response.end(style ? applySettings(picture, style.model.settings) : picture)
    } else if (url === '/edit/style') {
      response.end(JSON.stringify(makersStyles.map(({ style }) => style)))
    } else if (url === '/events') {
      response.writeHead(200, { 'content-type': 'text/event-stream' }).write(':\n\n')
      streams.add(response)
      response.on('close', () => streams.delete(response))
    } else if (url === '/projects') response.end(projects)
    else if (request.method === 'PATCH' && url.endsWith('/metadata')) {
      const { data } = (await json(request)) as { data: unknown[] }
      standIn.decisions += data.length
      response.end('{}')
    } else if (url.endsWith('/assets')) response.end(imagesOf(url.split('/')[2]!))
    else response.end(request.method === 'OPTIONS' ? '' : '{"data":[]}')
  })
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening))

  const standIn = {
    /** The number of images that decisions were made about. */
    decisions: 0,
    /** The id of the large project. */
    project: project.id,
    port: (server.address() as AddressInfo).port,
    /** Sends events as an engine does during a scan. Returns a function that stops it. */
    report(eventsPerSecond: number): () => void {
      let next = 0
      const timer = setInterval(() => {
        const batch = Array.from({ length: eventsPerSecond / 50 }, () =>
          (next % 2 ? previewEvent : statusEvent)(assets.data[next++ % count]!),
        ).join('')
        for (const stream of streams) stream.write(batch)
      }, 20)
      return () => clearInterval(timer)
    },
    end() {
      server.closeAllConnections()
      server.close()
    },
  }
  return standIn
}

/** Returns four faces in a row, each with all possible findings. */
function facesOf(image: string) {
  const ids = [0, 1, 2, 3].map(place => `${image}-${place}`)
  const assessed = (id: string, type: string, attributes: object) => ({
    ...{ type, id: `${type}-${id}`, attributes },
    relationships: { face: { data: { type: 'face', id } } },
  })
  return {
    data: ids.map((id, place) => ({
      ...{ type: 'face', id },
      attributes: { xmin: 0.1 + place / 5, xmax: 0.2 + place / 5, ymin: 0.3, ymax: 0.5, background: false },
    })),
    included: ids.flatMap(id => [
      assessed(id, 'eye_assessment', { open_eye: 0.9, closed_eye: 0.1 }),
      assessed(id, 'focus_assessment', { user_facing_score: 7 }),
    ]),
  }
}

const PEOPLE = 300
const people = Array.from({ length: PEOPLE }, (_, person) => ({
  ...{ type: 'person', id: `person${person}` },
  attributes: { name: person < 9 ? `Guest ${person}` : null, display_face_id: `${person}x0`, face_count: 333 },
}))

/** Shows two people on each photograph. */
function facesOfPeople(ids: string, images: readonly AssetResource[]) {
  return ids.split(',').flatMap(id => {
    const first = Number(id.slice('person'.length))
    const seen = images.filter((_, place) => place % (PEOPLE / 2) === first % (PEOPLE / 2))
    return seen.map((asset, face) => ({
      ...{ type: 'face', id: `${first}x${face}` },
      attributes: { xmin: 0.1, xmax: 0.2, ymin: 0.3, ymax: 0.5, background: false },
      relationships: {
        asset: { data: { type: 'asset', id: asset.id } },
        person: { data: { type: 'person', id } },
      },
    }))
  })
}

function statusEvent({ id, type }: AssetResource): string {
  const attributes = { status: 7, rotation: 1, hot_point: { x: Math.random(), y: 0.5, heat: 1 } }
  return `event: asset_status_changed\ndata: ${JSON.stringify({ data: { type, id, attributes } })}\n\n`
}

function previewEvent({ id, type }: AssetResource): string {
  const document = { data: { type, id }, meta: { processing_time_ms: 40 } }
  return `event: asset_preview_generated\ndata: ${JSON.stringify(document)}\n\n`
}

/** Makes pictures so that neighbours differ at every point. */
async function makePictures(longEdge: number, count?: number): Promise<Buffer[]> {
  const folder = join(import.meta.dirname, '../../test/photographs')
  const files = (await readdir(folder)).filter(name => name.endsWith('.jpg')).slice(0, count)
  const size = { width: longEdge, height: Math.round(longEdge / 12) * 8 }
  return Promise.all(
    files.flatMap(file =>
      [60, -60].map(brighter =>
        sharp(join(folder, file))
          .resize({ ...size, fit: 'cover' })
          .linear(1, brighter)
          .jpeg({ quality: 80 })
          .toBuffer(),
      ),
    ),
  )
}
