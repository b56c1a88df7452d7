import { isAbsolute, relative, resolve, sep } from 'node:path'
import type { AssetResource, HotPoint, SceneResource } from '../contract.ts'
import { turnPoint } from '../pictures/turn.ts'
import type { FileMetadata } from '../pictures/types.ts'
import type { Database } from './database.ts'

/** A row of the table `images`. Decisions are null until somebody makes them: see `decisionsInFiles.ts`. */
export interface ImageRow {
  id: string
  project: string
  path: string
  /** The extensions of its files as JSON. */
  types: string
  /**
   * 1: the files are missing. `DELETED`: the photographer deleted them here. Everything known about the image is kept
   * in case they come back.
   */
  gone: number
  /** `Notes` as JSON: what its files were when they were last looked at (`asStamp`). */
  stamp: string | null
  /** The position in the order of capture, by the times of the files. */
  place: number | null
  /** How far it has been scanned, in bits of `ImageStatus`. */
  status: number
  rating: number | null
  color: string | null
  tagged: number | null
  hide: number | null
  /** `Crop` as JSON. */
  crop: string | null
  turned: number | null
  /** The capture time that somebody has set. */
  taken: string | null
  /** When the image was chosen as the top of its stack. 0 if its stack was dissolved. */
  topped: number | null
  /** `Since` as JSON: when something was decided that the side file does not say already. */
  since: string | null
  /** `Reading` as JSON: what the files said last. */
  told: string | null
  capture_time: string | null
  /** The capture time in milliseconds, with fractions of a second if any file ever told them. */
  captured_at: number | null
  model: string | null
  serial: string | null
  lens: string | null
  rotation: number | null
  /** `ShotInformation` as JSON. */
  shot: string | null
  /** `Source` as JSON. */
  source: string | null
  /** `PictureFindings` as JSON, without faces and hot point, or `NoPicture`. */
  findings: string | null
  /** `Spot` as JSON, in the picture as stored. */
  hot_point: string | null
  /** The attributes of a `SceneResource` as JSON. */
  scene: string | null
  /** The score that compares images of different scenes. */
  score: number | null
  /** How many times pictures of the image have been made. */
  picture: number
  /** 1 while sharper pictures of the RAW file are still to be made. */
  to_develop: number
}
/** The parts of a file's metadata that are needed to make its pictures. */
export interface Source extends Pick<FileMetadata, 'orientation' | 'embedded' | 'width' | 'height' | 'balance'> {
  /** The extension of the file that is shown. If it is missing, that is the usual one. */
  type?: string
  /** Where the RAW file holds its own pictures, if an export of it is shown. */
  rawOfExport?: Pick<FileMetadata, 'orientation' | 'embedded'>
}

export const DELETED = 2

export function findImage(database: Database, id: string): ImageRow | undefined {
  return database.get<ImageRow>('select * from images where id = ?', id)
}
export function findImages(database: Database, ids: string[], columns = 'images.*'): ImageRow[] {
  return database.all(
    // "cross join" keeps this order: SQLite looks up each wanted image instead of searching all of them.
    `select ${columns} from json_each(?) as wanted cross join images on images.id = wanted.value`,
    JSON.stringify(ids),
  )
}
/**
 * Returns the file types of other photographs with the same name, keyed by image. A JPEG and a RAW file can share a
 * name and still be two photographs.
 */
export function typesOfOthers(database: Database, ids: string[]): Map<string, string[]> {
  const twins = database.all<{ id: string; types: string }>(
    `select images.id, twins.types from json_each(?) as wanted cross join images on images.id = wanted.value
      cross join images as twins on twins.project = images.project and twins.path = images.path
      where twins.id <> images.id and twins.gone = 0 and images.gone = 0`,
    JSON.stringify(ids),
  )
  return new Map(twins.map(({ id, types }) => [id, JSON.parse(types)]))
}

/** Returns the project's images in the order in which the page shows them. */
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

/** Paths are stored relative to the project's folder and with "/", so that the folder can be moved. */
export function fullPath(folder: string, path: string): string {
  if (path.startsWith('..') || path.includes(':')) return resolve(folder, path) // the image was moved out of the folder
  return (folder.endsWith(sep) ? folder : folder + sep) + (sep === '/' ? path : path.replaceAll('/', sep))
}
export function pathBelow(folder: string, path: string): string {
  return relative(folder, path).split(sep).join('/')
}
/** Whether the path is the folder or lies in it. Never true for another drive. */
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
      crop: image.crop ? JSON.parse(image.crop) : null,
      hot_point: hotPointOf(image),
      rotation: rotationOf(image) ?? undefined,
      status: image.status,
      picture: image.picture,
    },
  }
}

/** Returns the photographer's rotation, or else the camera's. */
export function rotationOf(image: Pick<ImageRow, 'turned' | 'rotation'>): number | null {
  return image.turned ?? image.rotation
}
/** Returns the hot point in the picture as displayed. */
export function hotPointOf(image: ImageRow): HotPoint | null {
  return image.hot_point ? turnPoint(JSON.parse(image.hot_point), rotationOf(image) ?? 1) : null
}

export function asScene(image: Pick<ImageRow, 'id' | 'scene'>): SceneResource | undefined {
  return image.scene ? JSON.parse(sceneText(image)) : undefined
}
/** Returns the record as text. The verdict is JSON already, and tens of thousands are sent at a time. */
export function sceneText({ id, scene }: Pick<ImageRow, 'id' | 'scene'>): string {
  const relationships = `{"asset":{"data":{"type":"asset","id":"${id}"}}}`
  return `{"type":"scene","id":"scene-${id}","attributes":${scene},"relationships":${relationships}}`
}
