/*
 * Replaces the form with a preview of the styles, starting at the one whose link was clicked.
 * Browsing changes local state only; the form is written when the photographer decides to use a
 * style, and the step then closes through onBack. The back button and Escape leave by the same
 * callback without touching the form.
 */
import { useEffect, useRef, useState } from 'react'
import { ProfilesPreviewLayout } from '../../../styles/views/previews/ProfilesPreviewLayout.tsx'
import { usePreviewableProfiles } from '../../../styles/views/previews/ProfilesPreviewsPage.tsx'
import { BackArrowIcon } from '../../../ui/icons/commonIcons.tsx'
import { useEscapeKey } from '../../../ui/keys/useEscapeKey.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalHeader } from '../../../ui/modal/ModalShell.tsx'
import { chooseForAll } from '../../model/styleChoice.ts'
import { useShipForm } from './useShipForm.ts'

interface ShipPresetPreviewStepProps {
  initialProfileId: string
  onBack: () => void
}

/** Shows photographs before and after each style, without leaving the form. */
export function ShipPresetPreviewStep({ initialProfileId, onBack }: ShipPresetPreviewStepProps) {
  const { t } = useTranslation()
  const { change } = useShipForm()
  // The initial id counts for the first render only; later changes of the prop do not move the
  // preview.
  const [shownId, setShownId] = useState(initialProfileId)
  const step = useRef<HTMLDivElement>(null)
  // Moves the focus into the step, since the link that opened it belongs to the form. The negative
  // tabIndex lets a script focus the container while keeping it out of the Tab order.
  useEffect(() => step.current?.focus(), [])
  useEscapeKey(onBack)
  return (
    <div ref={step} tabIndex={-1} data-hears-escape className="flex h-full flex-col outline-none">
      <ModalHeader
        title={t('ship.shipPreviewModal.header.title')}
        icon={
          <button
            type="button"
            data-testid="ship-preview-back"
            data-closes-dialog
            aria-label={t('common.back')}
            className="absolute left-4 flex size-8 items-center justify-center"
            onClick={onBack}
          >
            <BackArrowIcon />
          </button>
        }
      />
      <ProfilesPreviewLayout
        className="min-h-0 grow"
        profiles={usePreviewableProfiles()}
        selectedProfileId={shownId}
        onProfileChange={({ id }) => setShownId(id)}
        useStyleButtonTheme="edit-primary"
        onUseProfileClick={profile => {
          // Replaces the whole selection with this one style, even for programs that allow
          // several, and switches editing on in the same change.
          change('edit', { toggledOn: true, ...chooseForAll([profile]) })
          onBack()
        }}
      />
    </div>
  )
}
