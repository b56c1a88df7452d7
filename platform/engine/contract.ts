/**
 * What the application and the local engine say to each other. The page's clients call these operations and hear
 * these events; the engine in this folder answers them; another engine that speaks the same can take its place.
 *
 * Project and asset ids are 32 lower-case hex digits. Documents follow JSON:API.
 */

import { catalogOperations } from './contract/catalogs.ts'
import type { Operation } from './contract/documents.ts'
import { type FileResource, fileOperations } from './contract/files.ts'
import { imageOperations } from './contract/images.ts'
import { type IngestAsset, ingestOperations } from './contract/ingest.ts'
import { machineOperations } from './contract/machine.ts'
import { projectOperations } from './contract/projects.ts'
import { styleOperations } from './contract/styles.ts'

export * from './contract/catalogs.ts'
export * from './contract/documents.ts'
export * from './contract/events.ts'
export * from './contract/files.ts'
export * from './contract/images.ts'
export * from './contract/ingest.ts'
export * from './contract/machine.ts'
export * from './contract/projects.ts'
export * from './contract/styles.ts'

export const operations = {
  ...machineOperations,
  ...projectOperations,
  ...imageOperations,
  ...fileOperations,
  ...ingestOperations,
  ...catalogOperations,
  ...styleOperations,
} as const

/**
 * What all addresses of an engine begin with. The secret of the run keeps out strangers: every user of the machine reaches
 * the port. It stands in the address, since pictures, event streams and sockets can carry it nowhere else, and a browser
 * asks for leave before each request with a header of its own.
 */
export const engineAddress = (port: number | string, secret: string, host = 'localhost') =>
  `http://${host}:${port}${secret && `/${secret}`}`

export type Operations = typeof operations
export type Input<Name extends keyof Operations> = Operations[Name] extends Operation<infer I, unknown> ? I : never
export type Answer<Name extends keyof Operations> = Operations[Name] extends Operation<infer _I, infer A> ? A : never

/**
 * Pictures are plain addresses, not operations: the page hands them to its image loaders. With `_active=true` in the query
 * it is the one on the screen, made before all others; with `_ahead=true` nobody looks at it yet: the order of a scan stays.
 */
export const pictures = {
  thumb: (asset: string) => `/assets/${asset}/thumb?_rotate=false`,
  preview: (project: string, asset: string) => `/projects/${project}/assets/${asset}/preview`,
  /**
   * Each pixel of the photograph, for looking closely. Like previews it has no orientation of its own: the header tells
   * it, and how large it is was told with the preview. 204: the preview shows all there is.
   */
  full: (project: string, asset: string) => `/projects/${project}/assets/${asset}/full`,
  cover: (project: string) => `/projects/${project}/cover`,
  face: (project: string, face: string) => `/projects/${project}/faces/${face}/preview`,
  styleAuthor: (style: string) => `/edit/style_author_image?style_id=${style}`,
  /**
   * Of a photograph on a card: the small one that the camera made, or with a size one of about so many pixels, for which
   * the whole file may have to be read. The header tells how it is turned.
   */
  ingestThumb: (asset: { data: IngestAsset; included: FileResource[] }, size = 160) =>
    `/ingest/thumb?_asset=${encodeURIComponent(JSON.stringify(asset))}&_rotate=false&_size=${size}`,
}
/** Headers of a picture: its EXIF orientation code, and the photograph's full size as stored. */
export const PICTURE_HEADERS = ['damaged', 'rotation', 'original-width', 'original-height'] as const

/**
 * Several JPEGs in one answer: a table with the list `thumbnails` of tables with the bytes `data`, in FlatBuffers.
 * The addresses of catalogs take a POST.
 */
export const packs = {
  /** Before and after, or after alone. */
  styleCover: (style: string) => `/edit/get_style_cover?style_id=${style}`,
  /** Pairs of before and after. */
  stylePreview: (style: string) => `/edit/style_preview?style_id=${style}`,
  catalogFolders: '/edit/lrcat/folders/thumbnail',
  catalogCollection: '/edit/lrcat/collections/thumbnail',
}
