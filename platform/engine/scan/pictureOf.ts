import { closeSync, fstatSync, openSync, read } from 'node:fs'
import { promisify } from 'node:util'
import { isFolder } from '../../files.ts'
import { SCAN_PROBLEMS } from '../contract.ts'
import type { NoPicture, PictureFindings, PictureFrame, QuickPicture } from '../pictures/types.ts'
import { type ImageRow, rotationOf } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import { Refusal } from '../requests/refusal.ts'
import { analyseImage, areFilesInPlace, sourceOf } from './analyse.ts'
import type { Tools } from './stage.ts'

/**
 * The sizes of quick pictures, which pages show until the final ones are made. Thanks to them, a scan need not begin
 * with small pictures of all photographs. Cameras put a thumbnail of 160 pixels into each file. For previews, a quarter
 * of the full size takes a third of the time that half of it takes.
 */
export const FIRST = { thumb: 160, preview: 1360 }

export interface Picture extends Partial<PictureFrame> {
  damaged?: boolean
  jpeg: Uint8Array
  /** Whether it is the final picture, not the quick one that is shown until then. */
  isFinal?: boolean
}
export interface Wish {
  /** Whether it is the photograph on the screen. */
  isActive: boolean
  /** Whether the page only loads it ahead, and nobody looks at it yet. */
  isAhead?: boolean
  wanted: () => boolean
}

/**
 * Returns the picture of an image. The page still has to turn it by `rotation`. Returns undefined if it is no longer
 * wanted.
 */
export async function pictureOf(
  engine: Tools,
  image: ImageRow,
  kind: 'thumb' | 'preview',
  wish: Wish = { isActive: false, wanted: () => true },
): Promise<Picture | undefined> {
  const project = engine.projects.get(image.project)
  const found = findingsOf(image)
  const made = await readStored(engine.previews.files(project.id, image.id)[kind]).catch(() => undefined)
  if (found && made) return { ...found, jpeg: made, rotation: rotationOf(image) ?? 1, isFinal: true }
  if (!project.attributes.available) throw folderAway()
  // The cache was emptied, so the pictures are made again.
  if (found && !wish.isAhead && !engine.workshop.has(image.id))
    engine.workshop.forEach([image.id], id => analyseImage({ engine, project }, id)).catch(console.error)
  if (!wish.isAhead) engine.workshop.alsoPrefer(image.id)
  const first = await expectPicture(
    project,
    await engine.workshop.quick({ source: sourceOf(project, image), size: FIRST[kind], ...wish }),
  )
  // During a scan, names may be outdated: they were listed at its beginning. Pages ask again after this error.
  if (first && !found && !(await areFilesInPlace(project, image)))
    throw new Refusal(503, 'Another photograph has the name of this image')
  return first && { ...first, rotation: image.turned ?? first.rotation }
}

/**
 * Reads a stored picture. Only the reading itself uses the thread pool. `readFile` would use it four times, and wait
 * each time behind the pictures that a scan is making.
 */
export async function readStored(file: string): Promise<Buffer> {
  const opened = openSync(file, 'r')
  try {
    const content = Buffer.allocUnsafeSlow(fstatSync(opened).size)
    const { bytesRead } = await readInto(opened, content, 0, content.length, 0)
    if (bytesRead < content.length) throw new Error('The picture was cut off')
    return content
  } finally {
    closeSync(opened)
  }
}
const readInto = promisify(read)

/** Returns the findings of an image, or undefined while it has none or if it has no picture. */
export function findingsOf(image: ImageRow): PictureFindings | undefined {
  const found: PictureFindings | NoPicture | undefined = image.findings ? JSON.parse(image.findings) : undefined
  return found?.problem === undefined ? found : undefined
}

export async function expectPicture(
  project: Project,
  given: QuickPicture | NoPicture | undefined,
): Promise<QuickPicture | undefined> {
  if (given?.problem === undefined) return given
  if (given.problem === 'missing' && !(await isFolder(project.attributes.path))) throw folderAway()
  throw new Refusal(404, 'This image has no picture', { detail: given.detail })
}

/**
 * Returns the refusal for an absent folder. Its status makes pages ask again, which they don't do for damaged
 * photographs.
 */
export const folderAway = () => new Refusal(503, SCAN_PROBLEMS.folderAway)
