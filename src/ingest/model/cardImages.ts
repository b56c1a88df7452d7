import type { FileResource, IngestAsset } from '../../../platform/engine/contract.ts'
import { displayFilename } from '../../core/fileNames.ts'

/** A photograph on a card or in a folder, with all its files. */
export interface CardImage {
  /** The path without extension. */
  path: string
  /** The name as the photographer sees it: "IMG_0001.CR3+JPG+xmp". */
  filename: string
  /** The extensions of its files. */
  types: readonly string[]
}

/** A photograph that can be selected on the page. */
export interface MarkedImage extends CardImage {
  /** Its index in `Marks`. */
  mark: number
}

/**
 * The photographs to copy: the value at a photograph's `mark` is 1 if it is selected. The array is small enough to copy
 * after each click, however many photographs there are.
 */
export type Marks = Uint8Array

/**
 * Returns the photographs of an answer in their order, keyed by the engine's ids. Assets and files can be in the same
 * list.
 */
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
