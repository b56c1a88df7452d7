import type { ShipFormValues } from './formValues.ts'

/** Why the submit button is disabled. */
export type ShipSubmitDisabledStatus = 'disable' | 'noAction' | 'profileNotSelected' | 'noImages'

interface ShipReadiness {
  isSubmitting: boolean
  hasError: boolean
  isEditToggledOn: boolean
  /** Whether a chosen style can be applied now. */
  hasUsableStyle: boolean
  toShipCount: number
}

export function shipSubmitStatus(
  { program, copyMove }: Pick<ShipFormValues, 'program' | 'copyMove'>,
  now: ShipReadiness,
): ShipSubmitDisabledStatus | undefined {
  if (now.isSubmitting || now.hasError) return 'disable'
  if (!now.isEditToggledOn && !program.toggledOn && !copyMove.toggledOn) return 'noAction'
  if (now.isEditToggledOn && !now.hasUsableStyle) return 'profileNotSelected'
  return now.toShipCount ? undefined : 'noImages'
}

/** Returns the combination of operations, as the ids of the texts name it. */
export const shipOperationCombo = ({ program, copyMove }: ShipFormValues, isEditToggledOn: boolean): string =>
  [program.toggledOn && 'ship', copyMove.toggledOn && copyMove.transferOperation, isEditToggledOn && 'edit']
    .filter(Boolean)
    .join('_')
