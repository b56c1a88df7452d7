import { type DecisionKind, decisionOutcomeEvent } from '../analytics/events/images.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appStore } from '../core/store.ts'
import { filtersOffered, imagesMetadataChanged } from '../images/images.ts'
import { isDecided } from '../images/model/changes.ts'
import type { Asset, ImageDecision } from '../images/model/image.ts'
import { editOf } from '../images/model/metadataPatch.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import type { Edit } from '../images/unsavedEdits.ts'
import { selectImagesProject, selectProjectUi } from '../projects/select.ts'

/** What caused a change. */
export type DecisionTrigger = 'key_press' | 'menu_click' | 'context_menu' | 'click'

/**
 * Changes images as the photographer decided. Views show the change at once, and the engine gets it before the screen
 * is drawn. Returns how many of the images were saved.
 */
export async function applyMetadataUpdate(
  images: readonly Asset[],
  change: Change,
  kind: DecisionKind,
  trigger = 'click',
): Promise<number> {
  const project = selectImagesProject(appStore.getState())
  if (!project || project.readOnly) return 0
  if (images.every((image, index) => isDecided(image, change(image, index)))) return images.length
  const saving = saveDecisions(images, change, trigger)
  if (offersFilters.has(kind)) offerFilters()
  const refused = (await saving) ?? []
  trackAnalyticsEvent(decisionOutcomeEvent, kind, project.id, images.length, refused)
  return images.length - refused.length
}

type Change = (image: Asset, index: number) => Partial<Omit<ImageDecision, 'id'>>

/**
 * Makes several kinds of changes that a single undo takes back together. Returns what the engine refused, or null in a
 * read-only project.
 */
export async function saveDecisions(images: readonly Asset[], change: Change, trigger: string) {
  const project = selectImagesProject(appStore.getState())
  if (!project || project.readOnly) return null
  const edits: Edit[] = []
  for (const [index, image] of images.entries()) {
    const decision = change(image, index)
    if (!isDecided(image, decision)) edits.push(editOf(image.id, decision, edits.at(-1)))
  }
  if (!edits.length) return []
  appStore.dispatch(imagesMetadataChanged({ update: edits.map(({ id, decision }) => ({ id, ...decision })), trigger }))
  const { refused } = await unsavedEdits.save(project.id, edits)
  return refused
}

/** Shows the filters after the first rating, since the photographer will soon want to see only some of the images. */
function offerFilters(): void {
  const state = appStore.getState()
  const project = selectImagesProject(state)
  if (project && !project.readOnly && !selectProjectUi(state, project.id)?.filtersHaveBeenOpened)
    appStore.dispatch(filtersOffered())
}

const offersFilters: ReadonlySet<DecisionKind> = new Set(['rating', 'color', 'tag'])
