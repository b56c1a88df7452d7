import sharp from 'sharp'
import type { TrainingCatalog } from '../contract.ts'
import { applySettings } from '../develop/development.ts'
import { list, text } from '../requests/check.ts'
import type { Workshop } from '../scan/workshop.ts'
import type { Catalogs } from './catalogs.ts'
import type { EditedImage } from './questions.ts'

/** How many pictures represent a folder or collection. If there are fewer, only one does. */
const PICTURES = 6
const SIZE = 240

interface Tools {
  catalogs: Catalogs
  workshop: Workshop
}

/** Returns edited photographs from a part of a catalog, as the photographer developed them. */
export async function catalogPictures(tools: Tools, asked: unknown, wanted: () => boolean): Promise<Uint8Array[]> {
  const { lrcat_path, folder_ids = [], collection_id } = Object(asked)
  const catalog: TrainingCatalog = {
    lrcat_path: text(lrcat_path, 'lrcat_path'),
    folder_ids: list(folder_ids, 'folder_ids'),
    collection_ids: collection_id === undefined ? [] : [collection_id],
    filters: {},
  }
  const edits = await tools.catalogs.edits(catalog, PICTURES)
  const found = await Promise.all(edits.map(edit => pictureOf(tools, edit, wanted)))
  const pictures = found.filter(picture => picture !== undefined)
  return pictures.length === PICTURES ? pictures : pictures.slice(0, 1)
}

async function pictureOf({ workshop }: Tools, { file, edit }: EditedImage, wanted: () => boolean) {
  const picture = await workshop.quick({ source: { file }, size: SIZE, isActive: false, wanted })
  if (!picture || picture.problem !== undefined) return undefined
  const small = await sharp(picture.jpeg)
    .rotate({ 3: 180, 6: 90, 8: 270 }[picture.rotation] ?? 0)
    .resize({ width: SIZE, height: SIZE, fit: 'outside', withoutEnlargement: true })
    .jpeg({ quality: 78 })
    .toBuffer()
  return applySettings(small, { ...edit.settings, warmth: 0, tint: 0 })
}
