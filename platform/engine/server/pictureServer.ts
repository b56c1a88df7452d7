import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { catalogPictures } from '../catalogs/covers.ts'
import { packs, RAW_EXTENSIONS } from '../contract.ts'
import { developPicture } from '../develop/development.ts'
import { COARSE, FINE, type Fineness } from '../develop/profile.ts'
import { authorPicture, coverPictures, previewPictures } from '../develop/samples.ts'
import { builtInStyles } from '../develop/styles.ts'
import type { Engine } from '../engine.ts'
import { cardFilesOf } from '../ingest/copier/order.ts'
import { cutFace } from '../pictures/draw.ts'
import { storedPicture } from '../pictures/pictures.ts'
import { findImage, type ImageRow, rotationOf } from '../records/images.ts'
import { newId } from '../records/projects.ts'
import { Refusal } from '../requests/refusal.ts'
import { type Match, route } from '../requests/router.ts'
import { sourceOf } from '../scan/analyse.ts'
import { isWorthDeveloping } from '../scan/develop.ts'
import {
  expectPicture,
  FIRST,
  findingsOf,
  folderAway,
  type Picture,
  pictureOf,
  readStored,
  type Wish,
} from '../scan/pictureOf.ts'
import { packOf } from './pack.ts'

/** The long edge in pixels. */
const COVER = 1024
export const pictureRoutes = [
  route('thumb', 'GET', '/assets/:asset/thumb'),
  route('preview', 'GET', '/projects/:project/assets/:asset/preview'),
  route('full', 'GET', '/projects/:project/assets/:asset/full'),
  route('cover', 'GET', '/projects/:project/cover'),
  route('cover', 'GET', '/projects/:project/cover/bmp'),
  route('face', 'GET', '/projects/:project/faces/:face/preview'),
  route('card', 'GET', '/ingest/thumb'),
  route('styleCover', 'GET', '/edit/get_style_cover'),
  route('stylePreview', 'GET', '/edit/style_preview'),
  route('styleAuthor', 'GET', '/edit/style_author_image'),
  route('ofCatalog', 'POST', packs.catalogFolders),
  route('ofCatalog', 'POST', packs.catalogCollection),
]

export async function servePicture(
  engine: Engine,
  { name, params }: Match,
  query: URLSearchParams,
  response: ServerResponse,
  body?: unknown,
): Promise<void> {
  const { screen } = engine
  if (name === 'ofCatalog')
    return sendPack(engine, response, await catalogPictures(engine, body, () => !response.destroyed))
  if (name === 'cover') return send(response, await screen.fit(await coverOf(engine, params.project!)))
  if (name === 'face') return send(response, await screen.fit(await faceOf(engine, params.project!, params.face!)))
  if (name === 'card') return await serveFromCard(engine, query, response)
  if (name.startsWith('style')) return await serveOfStyle(engine, name, query.get('style_id') ?? '', response)
  const image = findImage(engine.database, params.asset!)
  if (!image || (params.project && image.project !== params.project))
    throw new Refusal(404, 'This image does not exist')
  const wish = { isActive: query.has('_active'), isAhead: query.has('_ahead'), wanted: () => !response.destroyed }
  const picture =
    name === 'full'
      ? await fullOf(engine, image, wish, query.has('_closely'))
      : await pictureOf(engine, image, name as 'thumb' | 'preview', wish)
  if (picture === 'as its preview') return void response.writeHead(204).end()
  if (!picture) return
  const style = query.get('style_id')
  const fineness = name === 'thumb' ? COARSE : FINE
  const jpeg = style ? await developInStyle(engine, image, style, picture.jpeg, fineness) : picture.jpeg
  send(response, await screen.fit(jpeg, fineness), headersOf(picture))
}

async function developInStyle(
  engine: Engine,
  image: ImageRow,
  style: string,
  jpeg: Uint8Array,
  fineness: Fineness,
): Promise<Uint8Array> {
  const styled = isRaw(image) ? await developPicture(engine, image, style, jpeg, fineness) : undefined
  if (!styled) throw new Refusal(422, 'This style cannot be applied to this image')
  return styled
}

/** Sends the pictures that represent a style in lists and on pages. */
async function serveOfStyle(engine: Engine, name: string, style: string, response: ServerResponse): Promise<void> {
  if (name === 'styleAuthor') {
    if (!builtInStyles.some(({ id }) => id === style)) throw new Refusal(404, 'This author has no picture')
    return send(response, await authorPicture())
  }
  await sendPack(engine, response, await (name === 'styleCover' ? coverPictures : previewPictures)(engine, style))
}

async function sendPack({ screen }: Engine, response: ServerResponse, jpegs: readonly Uint8Array[]): Promise<void> {
  const pack = packOf(await Promise.all(jpegs.map(jpeg => screen.fit(jpeg))))
  response.writeHead(200, { 'Content-Type': 'application/octet-stream', 'Content-Length': pack.byteLength }).end(pack)
}

async function serveFromCard(
  { cards, screen }: Engine,
  query: URLSearchParams,
  response: ServerResponse,
): Promise<void> {
  const files = cardFilesOf(readJson(query.get('_asset')))
  if (!files.length) throw new Refusal(400, 'The photograph has no files')
  const picture = await cards.run('thumbOf', files, Number(query.get('_size')) || FIRST.thumb)
  if (picture.problem) throw new Refusal(404, 'This photograph has no picture', { detail: picture.detail })
  send(response, await screen.fit(picture.jpeg, COARSE), headersOf(picture))
}
function readJson(given: string | null) {
  try {
    return JSON.parse(given ?? '')
  } catch {
    throw new Refusal(400, 'The photograph cannot be read')
  }
}

/**
 * Returns the photograph in full size. It is not stored, because it is as large as the photograph itself. `isClose` says
 * that somebody looks at single pixels, for which it may be developed.
 */
async function fullOf(
  engine: Engine,
  image: ImageRow,
  wish: Wish,
  isClose: boolean,
): Promise<Picture | 'as its preview' | undefined> {
  const project = engine.projects.get(image.project)
  if (!project.attributes.available) throw folderAway()
  const source = sourceOf(project, image)
  await engine.scans.compare(project, image)
  const stored = await storedPicture(source)
  if (isClose && !stored.problem && isWorthDeveloping(source, stored)) {
    const developed = await engine.closeLook.pictureOf(image.id, wish.wanted)
    if (developed?.problem !== 'damaged') return turnedBy(image, await expectPicture(project, developed))
  }
  const found = findingsOf(image)
  if (!stored.problem && stored.longEdge <= Math.max(found?.width ?? 0, found?.height ?? 0)) return 'as its preview'
  const full = stored.problem
    ? stored
    : (stored.picture ?? (await engine.workshop.quick({ source, size: Number.POSITIVE_INFINITY, ...wish })))
  return turnedBy(image, await expectPicture(project, full))
}

const turnedBy = ({ turned }: ImageRow, picture: Picture | undefined): Picture | undefined =>
  picture && { ...picture, rotation: turned ?? picture.rotation }

function isRaw(image: ImageRow): boolean {
  return (JSON.parse(image.types) as string[]).some(type => RAW_EXTENSIONS.includes(type.toUpperCase()))
}

function headersOf({ rotation, originalWidth, originalHeight, damaged }: Picture): Record<string, string> {
  return {
    rotation: String(rotation ?? 1),
    ...(damaged && { damaged: 'true' }),
    ...(originalWidth && originalHeight
      ? { 'original-width': String(originalWidth), 'original-height': String(originalHeight) }
      : {}),
  }
}

function send(response: ServerResponse, jpeg: Uint8Array, headers: Record<string, string> = {}): void {
  response.writeHead(200, {
    'Content-Type': 'image/jpeg',
    'Content-Length': jpeg.byteLength,
    ...headers,
  })
  response.end(jpeg)
}

/** Returns the cover. Requests that arrive while it is being made share it. */
function coverOf(engine: Engine, id: string): Promise<Uint8Array> {
  const cover = covers.get(id) ?? makeCover(engine, id).finally(() => covers.delete(id))
  covers.set(id, cover)
  return cover
}
const covers = new Map<string, Promise<Uint8Array>>()

/**
 * Makes the cover from the best picture of the shoot, preferably with people. Until that is known, it shows the first
 * picture.
 */
async function makeCover(engine: Engine, id: string): Promise<Uint8Array> {
  const { database, previews, projects } = engine
  const project = projects.get(id)
  const kept = await readFile(previews.cover(project.id)).catch(() => undefined)
  if (kept) return kept
  const best = database.get<ImageRow>(
    `select * from images where project = ? and gone = 0 and score is not null
      order by scene ->> '$.context_type' = 'first' desc, score desc, path limit 1`,
    project.id,
  )
  const shown =
    best ??
    database.get<ImageRow>('select * from images where project = ? and gone = 0 order by path limit 1', project.id)
  const picture = shown && (await pictureOf(engine, shown, 'preview'))
  if (!picture) throw new Refusal(404, 'This project has no picture yet')
  const cover = await upright(picture).resize({ width: COVER, height: COVER, fit: 'inside' }).jpeg().toBuffer()
  if (best) {
    await keepPicture(previews.cover(project.id), cover)
  }
  return cover
}

/** Returns the picture of a face. It was cut out during the analysis, or else it is cut out and stored now. */
async function faceOf(engine: Engine, project: string, id: string): Promise<Uint8Array> {
  const { database, previews } = engine
  const found = database.get<{ image: string; face: string; position: number }>(
    'select image, face, position from faces where id = ?',
    id,
  )
  const image = found && findImage(database, found.image)
  if (!image || image.project !== project) throw new Refusal(404, 'This face does not exist')
  const file = join(previews.files(project, image.id).faces, `${found!.position}.jpg`)
  const kept = await readStored(file).catch(() => undefined)
  if (kept) return await turned(kept, rotationOf(image))
  const picture = await pictureOf(engine, image, 'preview')
  if (!picture) throw new Refusal(404, 'This face has no picture yet')
  const { width, height } = await sharp(picture.jpeg).metadata()
  const face = await cutFace(sharp(picture.jpeg), { width, height }, JSON.parse(found!.face))
  if (picture.isFinal && previews.hasRoom()) await keepPicture(file, face)
  return await turned(face, picture.rotation)
}

async function turned(jpeg: Uint8Array, rotation?: number | null): Promise<Uint8Array> {
  return (rotation ?? 1) === 1 ? jpeg : await upright({ jpeg, rotation: rotation! }).toBuffer()
}

/** Stores a picture, completely or not at all. If it fails, the next request makes the picture again. */
async function keepPicture(file: string, picture: Uint8Array): Promise<void> {
  const unfinished = `${file}.${newId()}.part`
  try {
    await mkdir(dirname(file), { recursive: true })
    await writeFile(unfinished, picture)
    await rename(unfinished, file)
  } catch (error) {
    console.warn('A picture is not kept:', error)
    await rm(unfinished, { force: true })
  }
}

function upright({ jpeg, rotation }: Picture) {
  return sharp(jpeg).rotate({ 3: 180, 6: 90, 8: 270 }[rotation ?? 1] ?? 0)
}
