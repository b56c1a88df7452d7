import { ImageStatus } from '../../../platform/engine/contract.ts'
import { patchRecords, placeOf, type Records, recordAt } from '../../core/records.ts'
import { type Asset, type Crop, type Decided, type ImageUpdate, undoableFields } from './image.ts'

/** Lays updates over the images; those of images that are not held are dropped. */
export function updateImages(images: Records<Asset>, updates: readonly ImageUpdate[]): Records<Asset> {
  return patchRecords(images, placed(images, updates))
}

function* placed(images: Records<Asset>, updates: readonly ImageUpdate[]) {
  for (const { id, attributesToUpdate } of updates) {
    const place = placeOf(images, id)
    if (place !== undefined) yield [place, attributesToUpdate] as const
  }
}

/** Lays the photographer's decisions over the images. */
export function decideImages(images: Records<Asset>, decided: readonly Decided[], trigger?: string): Records<Asset> {
  return patchRecords(images, decisions(images, decided, trigger === 'key_press'))
}

function* decisions(images: Records<Asset>, decided: readonly Decided[], withKey: boolean) {
  for (const decision of decided) {
    const place = placeOf(images, decision.id)
    if (place === undefined) continue
    const image = recordAt(images, place)!
    const patch: Partial<Asset> = {}
    for (const field of undoableFields)
      if (decision[field] !== undefined) Object.assign(patch, { [field]: decision[field] })
    // faces and assessments were found in the picture as it stood
    if (patch.rotation !== undefined && patch.rotation !== image.rotation) patch.status = ImageStatus.MetadataRead
    if (withKey && isRated(image, patch)) patch.ratedWithKey = true
    yield [place, patch] as const
  }
}

function isRated(
  image: Asset,
  { rating = image.rating, color = image.color, tag = image.tag }: Partial<Asset>,
): boolean {
  return rating !== null || color !== null || tag !== 'untagged'
}

export function isSameDecision(field: (typeof undoableFields)[number], before: Asset, after: Asset): boolean {
  return before[field] === after[field] || (field === 'crop' && isSameCrop(before.crop, after.crop))
}

/** Edges come from drags: what no one can see is no change. */
function isSameCrop(a: Crop | null, b: Crop | null): boolean {
  if (!a || !b) return a === b
  return (['left', 'top', 'right', 'bottom', 'angle'] as const).every(side => Math.abs(a[side] - b[side]) < 1e-6)
}
