import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDispatch } from 'react-redux'
import { setPostCreateProjectAction } from '../../projects/state.ts'
import { styleQueries } from '../../styles/profiles.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { shipModalClosedEvent, trackAlreadyImported, trackShipModalOpened } from '../events.ts'
import { shipManager } from '../manager.ts'
import { submitShipForm } from '../submission.ts'
import { ShipConfigureStep } from './form/ShipConfigureStep.tsx'
import type { ListPosition } from './form/ShipEditSection.tsx'
import { ShipPresetPreviewStep } from './form/ShipPresetPreviewStep.tsx'
import { type ShipForm, ShipFormContext, useNewShipForm } from './form/useShipForm.ts'
import { ShipModalSteps } from './ShipModalSteps.tsx'

/** The dialog that ships the chosen photographs to another program. */
export default function ShipModal({ trigger }: { trigger?: string }) {
  const { data, isError } = styleQueries.endpoints.getProfiles.useQuery()
  const [isReady, setReady] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setReady(true), STYLES_WITHIN_MS)
    return () => clearTimeout(timer)
  }, [])
  // stays true while styles are read again, so that the form stays open
  if (!isReady && (data || isError)) setReady(true)
  return isReady && <OpenShipForm trigger={trigger} />
}
/** The longest wait for the styles, because files can be copied without any. */
const STYLES_WITHIN_MS = 100

function OpenShipForm({ trigger }: { trigger?: string }) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const [previewedId, setProfilePreviewId] = useState<string>()
  const listPosition = useRef<ListPosition>(null)
  const form = useNewShipForm(async submitted => {
    if (!(await submitShipForm(submitted, t))) return
    shipModalClosedEvent(submitted, 'ship_images')
    hideModal()
  })
  useFormEvents(form, trigger)
  return (
    <ShipFormContext value={form}>
      <ShipModalSteps
        configure={
          <ShipConfigureStep onConfirm={form.submit} onPreview={setProfilePreviewId} listPosition={listPosition} />
        }
        preview={
          previewedId && (
            <ShipPresetPreviewStep initialProfileId={previewedId} onBack={() => setProfilePreviewId(undefined)} />
          )
        }
      />
    </ShipFormContext>
  )
}

function useFormEvents(form: ShipForm, trigger: string | undefined) {
  const dispatch = useDispatch()
  const { previouslyShippedImageCount, shipToVersion } = form.data
  const opened = useEffectEvent(() => {
    trackShipModalOpened(form, trigger)
    dispatch(setPostCreateProjectAction(null)) // the action has asked for this form
  })
  const closed = useEffectEvent(() => {
    const isUnderWay = shipManager.transaction && !shipManager.transaction.hasUserConfirmed
    if (!isUnderWay) shipModalClosedEvent(form, 'cancel')
  })
  const hasImported = useEffectEvent(() => trackAlreadyImported(form))
  useEffect(() => {
    opened()
    return () => closed()
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: also reports a change of version
  useEffect(() => {
    if (previouslyShippedImageCount) hasImported()
  }, [previouslyShippedImageCount, shipToVersion])
}
