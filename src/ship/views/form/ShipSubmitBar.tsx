/*
 * Renders the foot of the ship form: one wide button that confirms the shipment or says what still
 * blocks it. The form state comes from useShipForm, and shipSubmitStatus condenses it, together
 * with the issues passed in, into one status. A falsy status means ready, and the button's label,
 * its disabled state and the Enter key all follow from it, so they cannot disagree. When the files
 * go to 'other', a feedback button takes the place of the confirm button.
 */
import { useSelector } from 'react-redux'
import { useIsOffline } from '../../../clients/cloud/useIsOffline.ts'
import { selectCachedProfiles } from '../../../styles/profiles.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { cn } from '../../../ui/cn.ts'
import { useFormEnterKey } from '../../../ui/keys/useFormEnterKey.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { currentProfiles } from '../../model/form.ts'
import type { ShipIssue } from '../../model/issues.ts'
import { shipOperationCombo, shipSubmitStatus } from '../../model/submit.ts'
import { OtherProgramFeedbackButton } from './OtherProgram.tsx'
import { useShipForm } from './useShipForm.ts'

/**
 * Keyed by the statuses that have a text of their own. 'disable' has none, so the button then
 * keeps its usual label and is merely greyed out.
 */
const reasons = {
  noAction: 'ship.shipModal.submit.noActionSelected',
  noImages: 'ship.shipModal.submit.noImagesSelected',
  profileNotSelected: 'ship.shipModal.submit.noStyleSelected',
} as const

/** Says what will happen, or what is missing. */
export function ShipSubmitBar({ issues, onConfirm }: { issues: readonly ShipIssue[]; onConfirm: () => void }) {
  const { t } = useTranslation()
  const { values, errors, data, isSubmitting } = useShipForm()
  const isOffline = useIsOffline()
  const presets = currentProfiles(values.edit.selectedProfiles, useSelector(selectCachedProfiles))
  const isOther = values.program.shipTo === 'other'
  // Issues of other types than 'error' do not count as errors here. Offline, a style is usable if
  // its model is downloaded; online, one selected style of any kind is enough, and an empty
  // selection never is.
  const status = shipSubmitStatus(values, {
    isSubmitting,
    hasError: issues.some(({ type }) => type === 'error') || !!errors?.copyMove?.destinationRelationship,
    isEditToggledOn: data.isEditToggledOn,
    hasUsableStyle: presets.some(({ modelIsDownloaded }) => !isOffline || modelIsDownloaded),
    toShipCount: data.toShipCount,
  })
  // Enter bypasses the button, so it has to repeat the conditions under which the button is shown
  // and enabled.
  useFormEnterKey(() => {
    if (!status && !isOther) onConfirm()
  })
  const isEditing = data.isEditToggledOn && !status
  return (
    <div
      className={cn(
        'flex shrink-0 border-ballBearing border-t p-6 smh:py-3 dark:border-white/10',
        data.shouldShowEdit ? 'justify-center' : 'justify-end',
        isEditing && 'bg-stealthBomber',
      )}
    >
      <div className={data.shouldShowEdit ? 'w-1/3' : 'w-1/2'}>
        {isOther ? (
          <OtherProgramFeedbackButton />
        ) : (
          <Button
            data-testid="ship-images"
            variant={isEditing ? 'edit-primary' : 'primary'}
            disablePadding
            className="w-full"
            disabled={!!status && !isSubmitting}
            loading={isSubmitting}
            onClick={onConfirm}
          >
            {status && status !== 'disable'
              ? t(reasons[status])
              : t({
                  id: 'ship.shipModal.submit.text',
                  values: {
                    operationCombo: shipOperationCombo(values, data.isEditToggledOn),
                    imageCount: data.toShipCount,
                  },
                })}
          </Button>
        )}
      </div>
    </div>
  )
}
