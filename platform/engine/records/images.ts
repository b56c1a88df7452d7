import { isAbsolute, relative, resolve, sep } from 'node:path'
import type { AssetResource, Crop, HotPoint, SceneResource } from '../contract.ts'
import { turnPoint } from '../pictures/turn.ts'
import type { FileMetadata } from '../pictures/types.ts'
import type { Database } from './database.ts'

/** An image as the database holds it; JSON where it says so there. */
export interface ImageRow {
  id: string
  project: string
  path: string
  types: string
  /** 1: its files are not where they were; `DELETED`: here, by the photographer. All that is known waits for them. */
  gone: number
  status: number
  /** In the order of capture, as the times of the files tell it. */
  place: number | null
  rating: number | null
  color: string | null
  tagged: number | null
  hide: number | null
  crop: string | null
  turned: number | null
  taken: string | null
  /** `Since`: when that was decided, where no file has told it. */
  since: string | null
  /** `Reading`: what its files told last. */
  told: string | null
  stamp: string | null
  capture_time: string | null
  captured_at: number | null
  model: string | null
  serial: string | null
  lens: string | null
  rotation: number | null
  shot: string | null
  source: string | null
  findings: string | null
  hot_point: string | null
  scene: string | null
  /** Sharper pictures are still to be made of its RAW file. */
  to_develop: number
  /** When it was chosen as the top of its stack; 0: its stack was dissolved. */
  topped: number | null
  /** Compares images across scenes. */
  score: number | null
  /** Counts the pictures that were made of it. */
  picture: number
}
/** What is kept of a file's metadata for making its pictures. */
export interface Source extends Pick<FileMetadata, 'orientation' | 'embedded' | 'width' | 'height' | 'balance'> {
  /** The file that is shown, where it is not the usual one. */
  type?: string
}

export const DELETED = 2

export function findImage(database: Database, id: string): ImageRow | undefined {
  return database.get<ImageRow>('select * from images where id = ?', id)
}
export function findImages(database: Database, ids: string[], columns = 'images.*'): ImageRow[] {
  return database.all(
    // In this order of joining: each wanted one is looked up, instead of all being searched.
    `select ${columns} from json_each(?) as wanted cross join images on images.id = wanted.value`,
    JSON.stringify(ids),
  )
}
/** Two photographs can have one name, as a JPEG and a RAW file: the extensions of the other one, by images that have one. */
export function typesOfOthers(database: Database, ids: string[]): Map<string, string[]> {
  const twins = database.all<{ id: string; types: string }>(
    `select images.id, twins.types from json_each(?) as wanted cross join images on images.id = wanted.value
      cross join images as twins on twins.project = images.project and twins.path = images.path
      where twins.id <> images.id and twins.gone = 0 and images.gone = 0`,
    JSON.stringify(ids),
  )
  return new Map(twins.map(({ id, types }) => [id, JSON.parse(types)]))
}

/** The project's images in the order in which the page shows them. */
export function imagesAsShown<Row extends object>(
  database: Database,
  { id, sort = 'capture_timestamp' }: { id: string; sort?: string },
  columns: string,
): Row[] {
  const order = { filename: 'path', rating: 'rating, path' }[sort.replace('-', '')] ?? BY_CAPTURE
  const images = database.all<Row>(`select ${columns} from images where project = ? and gone = 0 order by ${order}`, id)
  return sort.startsWith('-') ? images.reverse() : images
}
const BY_CAPTURE = 'coalesce(taken, capture_time) nulls last, place, path'

/** Paths are kept below the project's folder, with "/" between, so that the folder can move. */
export function fullPath(folder: string, path: string): string {
  if (path.startsWith('..') || path.includes(':')) return resolve(folder, path) // moved out of the folder
  return (folder.endsWith(sep) ? folder : folder + sep) + (sep === '/' ? path : path.replaceAll('/', sep))
}
export function pathBelow(folder: string, path: string): string {
  return relative(folder, path).split(sep).join('/')
}
/** Also the folder itself; not what lies on another drive. */
export function liesIn(folder: string, path: string): boolean {
  const below = relative(folder, path)
  return !isAbsolute(below) && below.split(sep)[0] !== '..'
}
export function filesOf(folder: string, image: Pick<ImageRow, 'path' | 'types'>): { type: string; path: string }[] {
  return filesAt(folder, image.path, JSON.parse(image.types))
}
export function filesAt(folder: string, path: string, types: string[]): { type: string; path: string }[] {
  const stem = fullPath(folder, path)
  return types.map(type => ({ type, path: `${stem}.${type}` }))
}

/** The columns that a list of images needs. */
export const LISTED = `images.id, images.path, types, status, place, rating, color, tagged, hide, crop, turned, taken, capture_time, model,
  serial, lens, rotation, hot_point, scene, picture`

export function asAsset(image: ImageRow, folder: string): AssetResource {
  return {
    type: 'asset',
    id: image.id,
    attributes: {
      path: fullPath(folder, image.path),
      file_types: JSON.parse(image.types),
      rating: image.rating ?? 0,
      color: (image.color ?? '') as AssetResource['attributes']['color'],
      tagged: !!image.tagged,
      hide: !!image.hide,
      capture_time: image.taken ?? image.capture_time ?? undefined,
      model: image.model ?? undefined,
      serial: image.serial ?? undefined,
      lens: image.lens ?? undefined,
      pseudo_capture_index: image.place ?? undefined,
      crop: cropOf(image),
      hot_point: hotPointOf(image),
      rotation: rotationOf(image) ?? undefined,
      status: image.status,
      picture: image.picture,
    },
  }
}

function cropOf(image: ImageRow): Crop | null {
  return image.crop ? JSON.parse(image.crop) : null
}
/** The user's turns replace the camera's. */
export function rotationOf(image: Pick<ImageRow, 'turned' | 'rotation'>): number | null {
  return image.turned ?? image.rotation
}
/** Found in the picture as stored, told in the picture as displayed. */
export function hotPointOf(image: ImageRow): HotPoint | null {
  return image.hot_point ? turnPoint(JSON.parse(image.hot_point), rotationOf(image) ?? 1) : null
}

export function asScene(image: Pick<ImageRow, 'id' | 'scene'>): SceneResource | undefined {
  return image.scene ? JSON.parse(sceneText(image)) : undefined
}
/** Tens of thousands at a time: the verdict is JSON already. */
export function sceneText({ id, scene }: Pick<ImageRow, 'id' | 'scene'>): string {
  const relationships = `{"asset":{"data":{"type":"asset","id":"${id}"}}}`
  return `{"type":"scene","id":"scene-${id}","attributes":${scene},"relationships":${relationships}}`
}
