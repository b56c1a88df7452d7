import { trackInProject } from '../analytics/events/track.ts'
import { IMAGE_SCOPE_ANALYTICS, snakeCase } from '../analytics/values.ts'
import type { Filters } from '../images/model/filter.ts'
import type { SentShipForm } from './model/formData.ts'

// Usage events of the ship form as a whole.

/** Returns entries such as "show_by_color:red". Leaves out empty values, such as no stars. */
export const shipFiltersForAnalytics = (filters: Filters): string[] =>
  Object.entries(filters).flatMap(([type, { param }]) =>
    param.filter(Boolean).map(
      value =>
        `${type.toLowerCase()}:${String(value)
          .replace(/(?<=[a-z])(?=[A-Z])/g, ' ')
          .toLowerCase()}`,
    ),
  )

const chosen = ({ values: { program, imageSelection } }: SentShipForm) => ({
  shipTo: snakeCase(program.shipTo),
  images: IMAGE_SCOPE_ANALYTICS[imageSelection.imageSelectionMode],
  selectedFiltersForAnalytics: shipFiltersForAnalytics(imageSelection.filters),
})

export function trackShipModalOpened(form: SentShipForm, trigger: string | undefined): void {
  const { shipTo, images, selectedFiltersForAnalytics: ratings } = chosen(form)
  const styleId = trigger === 'use_this_style_button' ? form.values.edit.selectedProfiles[0]?.id : undefined
  trackInProject('ship_modal_opened', {
    modal_id: form.modalId,
    default_ship_to: shipTo,
    default_images_to_be_shipped: images,
    default_ratings_to_be_shipped: ratings,
    default_ship_image_count: form.data.toShipCount,
    trigger,
    ...(styleId && { use_this_style_button_style_id: styleId }),
  })
}

const outcome = (form: SentShipForm) => {
  const { shipTo, images, selectedFiltersForAnalytics: ratings } = chosen(form)
  const { toShipCount, previouslyShippedImageCount, shipToVersion } = form.data
  return {
    modal_id: form.modalId,
    selected_ship_to: shipTo,
    selected_images_to_be_shipped: images,
    selected_ratings_to_be_shipped: ratings,
    selected_ship_image_count: toShipCount,
    already_imported_image_count: previouslyShippedImageCount,
    ...(shipToVersion && { ship_to_version: shipToVersion }),
  }
}
export const trackAlreadyImported = (form: SentShipForm): void =>
  trackInProject('ship_modal_already_imported_message', outcome(form))

export const shipModalClosedEvent = (
  form: SentShipForm,
  choice: 'ship_images' | 'cancel' | 'send_feedback',
  otherProgram?: string,
): void => trackInProject('ship_modal_closed', { ...outcome(form), choice, other_editing_program: otherProgram })
