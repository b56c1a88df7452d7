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

/** The photographs of an answer, by the engine's ids, in their order. */
export function cardImages(resources: readonly (IngestAsset | FileResource)[]): Map<string, CardImage> {
  const types = new Map<string, string[]>()
  for (const resource of resources) {
    const asset = resource.type === 'file' && resource.relationships?.asset?.data
    if (!asset || !('id' in asset)) continue
    const type = resource.attributes.path.slice(resource.attributes.path.lastIndexOf('.') + 1)
    const known = types.get(asset.id)
    if (known) known.push(type)
    else types.set(asset.id, [type])
  }
  const images = new Map<string, CardImage>()
  for (const { type, id, attributes } of resources) {
    if (type !== 'asset') continue
    const { path } = attributes
    const its = types.get(id) ?? []
    images.set(id, { path, filename: displayFilename(path, its, ['SIDECAR']), types: its })
  }
  return images
}
