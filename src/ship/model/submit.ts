import type { ShipFormValues } from './formValues.ts'

/** Why nothing can be shipped now. */
export type ShipSubmitDisabledStatus = 'disable' | 'noAction' | 'profileNotSelected' | 'noImages'

export interface ShipReadiness {
  isSubmitting: boolean
  hasError: boolean
  isEditToggledOn: boolean
  /** A style is chosen that can be applied now. */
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

/** What will be done, as the texts know it. */
export const shipOperationCombo = ({ program, copyMove }: ShipFormValues, isEditToggledOn: boolean): string =>
  [program.toggledOn && 'ship', copyMove.toggledOn && copyMove.transferOperation, isEditToggledOn && 'edit']
    .filter(Boolean)
    .join('_')
