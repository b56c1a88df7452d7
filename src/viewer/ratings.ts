import { appStore, type RootState } from '../core/store.ts'
import { selectDisplayedImages } from '../filters/select.ts'
import { imagesMetadataChanged } from '../images/images.ts'
import type { Asset, ColorLabel, Decided, ImageTag, Rating } from '../images/model/image.ts'
import { metadataPatch } from '../images/model/metadataPatch.ts'
import { type RatingStep, stepRating } from '../images/model/ratingSteps.ts'
import { selectSelectedImages } from '../images/select.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { selectClearOnReRate, selectRatingsAutoAdvance } from '../preferences/select.ts'
import { selectImagesProject } from '../projects/select.ts'
import { showImage } from './moves.ts'
import { decisionText, stepText, tellDecision, viewerToastHandle } from './viewerToast.ts'

/**
 * What the photographer decides about images: shown at once, and on its way to the engine before the screen has drawn
 * it.
 */
export function decide(
  images: readonly Asset[],
  change: (image: Asset) => Partial<Omit<Decided, 'id'>>,
  trigger = 'click',
): void {
  const project = selectImagesProject(appStore.getState())
  if (!project || project.readOnly) return
  const update: Decided[] = []
  for (const image of images) {
    const decision = change(image)
    const differs = Object.entries(decision).some(([field, value]) => image[field as keyof Asset] !== value)
    if (differs) update.push({ id: image.id, ...decision })
  }
  if (!update.length) return
  appStore.dispatch(imagesMetadataChanged({ update, trigger }))
  const edits = update.map(({ id, ...decision }) => ({ id, decision, attributes: metadataPatch(decision) }))
  void unsavedEdits.save(project.id, edits)
}

export const rateSelectedImages = (rating: Rating | null) => decideAlike('rating', rating)
export const colorSelectedImages = (color: ColorLabel | null) => decideAlike('color', color)
export const tagSelectedImages = (tag: ImageTag) => decideAlike('tag', tag)
export const stepSelectedRatings = (step: RatingStep) =>
  decideSelected(
    ({ rating }) => ({ rating: stepRating(rating, step) }),
    count => tellDecision(stepText(step, count)),
  )
export const clearSelectedRatings = () =>
  decideSelected(
    () => ({ rating: null, color: null }),
    count => viewerToastHandle.showTextToast({ id: 'viewer.toast.imageRatingCleared', values: { count } }, 2000),
  )

/** The same value once more takes it back, where the photographer wants it so. */
function decideAlike<Field extends 'rating' | 'color' | 'tag'>(field: Field, value: Asset[Field]): void {
  const state = appStore.getState()
  const again = selectClearOnReRate(state) && selectedAndShown(state).every(image => image[field] === value)
  const decided = again ? ((field === 'tag' ? 'untagged' : null) as Asset[Field]) : value
  decideSelected(
    () => ({ [field]: decided }),
    count => tellDecision(decisionText(field, decided, count)),
  )
}

/** At a key press: decides about what is selected, says so, and goes on if the photographer wants that. */
function decideSelected(change: Parameters<typeof decide>[1], tell: (count: number) => void): void {
  const state = appStore.getState()
  const images = selectedAndShown(state)
  if (!images.length || selectImagesProject(state)?.readOnly) return
  decide(images, change, 'key_press')
  tell(images.length)
  if (selectRatingsAutoAdvance(state)) advance(state.viewer.activeImageId, images.at(-1)!)
}

/** A filter may hide some that are selected, and when nothing passes the last one too: no key changes it unseen. */
function selectedAndShown(state: RootState): Asset[] {
  const shown = selectDisplayedImages(state)
  return selectSelectedImages(state).filter(({ id }) => shown.indexOf(id) >= 0)
}

/** On to the image after the last that was decided about, unless a filter has moved the photographer already. */
function advance(activeId: string | null, { id }: Asset): void {
  const state = appStore.getState()
  if (state.viewer.activeImageId !== activeId) return
  const displayed = selectDisplayedImages(state)
  const index = displayed.indexOf(id)
  const next = index < 0 ? undefined : displayed.at(index + 1)
  if (next) showImage(next, 'key_press', 'auto_advance')
}
