/**
 * The requests and events between the application and the local engine. The page's clients call these operations and
 * receive these events, and the engine in this folder answers them. Another engine that speaks the same can replace it.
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
 * Returns the beginning of all addresses of an engine. Every user of the machine can reach the port, so the secret of
 * the run keeps strangers out. It is in the address because pictures, event streams and sockets can carry it nowhere
 * else, and because a browser asks for permission before each request with a header of its own.
 */
export const engineAddress = (port: number | string, secret: string, host = 'localhost') =>
  `http://${host}:${port}${secret && `/${secret}`}`

export type Operations = typeof operations
export type Input<Name extends keyof Operations> = Operations[Name] extends Operation<infer I, unknown> ? I : never
export type Answer<Name extends keyof Operations> = Operations[Name] extends Operation<infer _I, infer A> ? A : never

/**
 * Pictures are plain addresses, not operations, because the page hands them to its image loaders. `_active=true` in the
 * query marks the picture on the screen, which is made first. `_ahead=true` marks one that nobody looks at yet, which
 * does not change the order of a scan.
 */
export const pictures = {
  thumb: (asset: string) => `/assets/${asset}/thumb?_rotate=false`,
  preview: (project: string, asset: string) => `/projects/${project}/assets/${asset}/preview`,
  /**
   * The photograph itself, for looking closely: the JPEG that its file contains, of which nothing is stored. Like
   * previews, it has no orientation of its own, but a header tells it. Its size came with the preview. 204 means that
   * the preview already shows every pixel.
   */
  full: (project: string, asset: string) => `/projects/${project}/assets/${asset}/full`,
  cover: (project: string) => `/projects/${project}/cover`,
  face: (project: string, face: string) => `/projects/${project}/faces/${face}/preview`,
  styleAuthor: (style: string) => `/edit/style_author_image?style_id=${style}`,
  /**
   * A photograph on a card: the thumbnail from the camera, or with a larger size one of about that many pixels, for
   * which the whole file may have to be read. A header tells the orientation.
   */
  ingestThumb: (asset: { data: IngestAsset; included: FileResource[] }, size = 160) =>
    `/ingest/thumb?_asset=${encodeURIComponent(JSON.stringify(asset))}&_rotate=false&_size=${size}`,
}
/** Headers of a picture: its EXIF orientation code, and the full size of the photograph as stored. */
export const PICTURE_HEADERS = ['damaged', 'rotation', 'original-width', 'original-height'] as const

/**
 * Several JPEGs in one answer, in FlatBuffers: a table with the list `thumbnails` of tables with the bytes `data`. The
 * addresses for catalogs take a POST.
 */
export const packs = {
  /** Before and after, or after alone. */
  styleCover: (style: string) => `/edit/get_style_cover?style_id=${style}`,
  /** Pairs of before and after. */
  stylePreview: (style: string) => `/edit/style_preview?style_id=${style}`,
  catalogFolders: '/edit/lrcat/folders/thumbnail',
  catalogCollection: '/edit/lrcat/collections/thumbnail',
}
