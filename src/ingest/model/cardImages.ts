import type { FileResource, IngestAsset } from '../../../platform/engine/contract.ts'
import { displayFilename } from '../../core/fileNames.ts'

/** A photograph on a card or in a folder, with all its files. */
export interface CardImage {
  /** Without extension. */
  path: string
  /** As the photographer reads it: "IMG_0001.CR3+JPG+xmp". */
  filename: string
  /** What its files end in. */
  types: readonly string[]
}

/** One that can be chosen on the page. */
export interface MarkedImage extends CardImage {
  /** Where its mark stands among those of the page. */
  mark: number
}

/** What is to be copied: one at the `mark` of each such photograph. A click copies it, however many there are. */
export type Marks = Uint8Array

/** The photographs of an answer, by the engine's ids, in their order. Its assets and files may lie in one list. */
export function cardImages(
  assets: readonly (IngestAsset | FileResource)[],
  files: readonly (IngestAsset | FileResource)[] = assets,
): Map<string, CardImage> {
  const types = new Map<string, string[]>()
  for (const { type, attributes, relationships } of files) {
    const asset = type === 'file' && relationships?.asset?.data
    if (!asset || !('id' in asset)) continue
    const extension = attributes.path.slice(attributes.path.lastIndexOf('.') + 1)
    const known = types.get(asset.id)
    if (known) known.push(extension)
    else types.set(asset.id, [extension])
  }
  const images = new Map<string, CardImage>()
  for (const { type, id, attributes } of assets) {
    if (type !== 'asset') continue
    const { path } = attributes
    const its = types.get(id) ?? []
    images.set(id, { path, filename: displayFilename(path, its, ['SIDECAR']), types: its })
  }
  return images
}
