import { ImageStatus } from '../../../platform/engine/contract.ts'
import { editRecords, placeOf, type Records } from '../../core/records.ts'
import { type Asset, type Crop, type ImageDecision, type ImageUpdate, undoableFields } from './image.ts'

/** Applies updates to the images. Updates of unknown images are dropped. */
export function updateImages(images: Records<Asset>, updates: readonly ImageUpdate[]): Records<Asset> {
  return editRecords(images, change => {
    for (const { id, attributesToUpdate } of updates)
      change(placeOf(images, id) ?? -1, image => ({ ...image, ...attributesToUpdate }))
  })
}

/** Applies the photographer's decisions to the images. */
export function decideImages(
  images: Records<Asset>,
  decided: readonly ImageDecision[],
  trigger?: string,
): Records<Asset> {
  return editRecords(images, change => {
    for (const decision of decided)
      change(placeOf(images, decision.id) ?? -1, image => withDecision(image, decision, trigger === 'key_press'))
  })
}

function withDecision(image: Asset, decision: ImageDecision, withKey: boolean): Asset {
  const next = { ...image }
  for (const field of undoableFields) if (decision[field] !== undefined) setField(next, field, decision[field])
  // faces and assessments were found before the picture was turned
  if (next.rotation !== image.rotation) next.status = ImageStatus.MetadataRead
  if (withKey && (next.rating !== null || next.color !== null || next.tag !== 'untagged')) next.ratedWithKey = true
  return next
}

function setField<Field extends keyof Asset>(image: Asset, field: Field, value: Asset[Field]): void {
  image[field] = value
}

/** Whether a decision leaves the image as it is. */
export const isDecided = (image: Asset, decision: Omit<ImageDecision, 'id'>): boolean =>
  undoableFields.every(field => !(field in decision) || isSameDecision(field, image, decision))

type Fields = Omit<ImageDecision, 'id'>
export function isSameDecision(field: keyof Fields, before: Fields, after: Fields): boolean {
  return before[field] === after[field] || (field === 'crop' && isSameCrop(before.crop, after.crop))
}

/** Edges come from dragging, so a difference that nobody can see is no change. */
function isSameCrop(a: Crop | null = null, b: Crop | null = null): boolean {
  if (!a || !b) return a === b
  return (['left', 'top', 'right', 'bottom', 'angle'] as const).every(side => Math.abs(a[side] - b[side]) < 1e-6)
}
