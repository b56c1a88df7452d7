import { type DecisionKind, decisionOutcomeEvent } from '../analytics/events/images.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appStore } from '../core/store.ts'
import { filtersOffered, imagesMetadataChanged } from '../images/images.ts'
import { isSameDecision } from '../images/model/changes.ts'
import { type Asset, type Decided, undoableFields } from '../images/model/image.ts'
import { metadataPatch } from '../images/model/metadataPatch.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { selectImagesProject, selectProjectUi } from '../projects/select.ts'

/** How a decision came about. */
export type DecisionTrigger = 'key_press' | 'menu_click' | 'context_menu' | 'click'

/**
 * What the photographer decides about images: shown at once, and on its way to the engine before the screen has drawn
 * it. Answers how many of the images are stored with it.
 */
export async function applyMetadataUpdate(
  images: readonly Asset[],
  change: (image: Asset, index: number) => Partial<Omit<Decided, 'id'>>,
  kind: DecisionKind,
  trigger = 'click',
): Promise<number> {
  const state = appStore.getState()
  const project = selectImagesProject(state)
  if (!project || project.readOnly) return 0
  const update: Decided[] = []
  for (const [index, image] of images.entries()) {
    const decision = change(image, index)
    const next = { ...image, ...decision }
    if (!undoableFields.every(field => isSameDecision(field, image, next))) update.push({ id: image.id, ...decision })
  }
  if (!update.length) return images.length
  appStore.dispatch(imagesMetadataChanged({ update, trigger }))
  if (offersFilters.has(kind) && !selectProjectUi(state, project.id)?.filtersHaveBeenOpened)
    appStore.dispatch(filtersOffered())
  const edits = update.map(({ id, ...decision }) => ({ id, decision, attributes: metadataPatch(decision) }))
  const { refused } = await unsavedEdits.save(project.id, edits)
  trackAnalyticsEvent(decisionOutcomeEvent, kind, project.id, images.length, refused)
  return images.length - refused.length
}

/** Who rates will soon want to see only some of the images. */
const offersFilters: ReadonlySet<DecisionKind> = new Set(['rating', 'color', 'tag'])
