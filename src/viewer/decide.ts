import { type DecisionKind, decisionOutcomeEvent } from '../analytics/events/images.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appStore } from '../core/store.ts'
import { filtersOffered, imagesMetadataChanged } from '../images/images.ts'
import { isDecided } from '../images/model/changes.ts'
import type { Asset, Decided } from '../images/model/image.ts'
import { editOf } from '../images/model/metadataPatch.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import type { Edit } from '../images/unsavedEdits.ts'
import { selectImagesProject, selectProjectUi } from '../projects/select.ts'

/** How a decision came about. */
export type DecisionTrigger = 'key_press' | 'menu_click' | 'context_menu' | 'click'

/**
 * What the photographer decides about images: shown at once, and on its way to the engine before the screen has drawn
 * it. Answers how many of the images are stored with it.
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

type Change = (image: Asset, index: number) => Partial<Omit<Decided, 'id'>>

/** The same for decisions of several kinds, which undo takes back together. Answers what was refused, null in a project that only shows. */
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

/** Who rates will soon want to see only some of the images. */
export function offerFilters(): void {
  const state = appStore.getState()
  const project = selectImagesProject(state)
  if (project && !project.readOnly && !selectProjectUi(state, project.id)?.filtersHaveBeenOpened)
    appStore.dispatch(filtersOffered())
}

const offersFilters: ReadonlySet<DecisionKind> = new Set(['rating', 'color', 'tag'])
