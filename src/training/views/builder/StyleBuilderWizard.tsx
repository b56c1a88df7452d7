/*
 * Leads from loading the catalogs to the style builder, with detours when there are too few
 * images. The loading step moves on to the prompt for connecting drives, that one to the scan, and
 * a fruitless scan to the message about insufficient images, from which a retry returns to the
 * prompt. Meanwhile the wizard watches the image count itself and opens the builder from whichever
 * step is current as soon as there are enough. All moves go through goTo, which treats the builder
 * as the final step.
 */
import { type ReactNode, useCallback, useEffect, useEffectEvent, useState } from 'react'
import { contactSupport } from '../../../analytics/supportPack.ts'
import { starterProfileMinImages } from '../../../styles/remembered.ts'
import { useCurrentStyleIds } from '../../../styles/routeStyle.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { useDelayedTrue } from '../../../ui/useDelayedTrue.ts'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { useCatalogList } from '../../catalogs/catalogList.ts'
import { catalogDiscoveryManager } from '../../catalogs/discovery.ts'
import { areDrivesSearched, useDriveCatalogScanState } from '../../catalogs/driveScans.ts'
import { useMountedDrives } from '../../catalogs/mountedDrives.ts'
import { draftProfileOpened } from '../../draftProfile.ts'
import type { CatalogList } from '../../model/catalogList.ts'
import { trackTrainingView } from '../events.ts'
import { ConnectDrivesScreen, InsufficientImagesScreen, ResolvingCatalogsScreen, StyleScreen } from '../screens.tsx'
import { ManualAddCatalogsPage } from './ManualAddCatalogsPage.tsx'
import { StyleBuilderFormHost } from './StyleBuilderFormHost.tsx'
import { styleBuilderTabMemory } from './tabMemory.ts'

/** The steps, as statistics name them. */
type WizardStep =
  | 'profileBuilderLoading'
  | 'connectDrivesPrompt'
  | 'scanningDrivesMessage'
  | 'insufficientImagesMessage'
  | 'profileBuilder'

/**
 * The first limit applies both to the loading step and to the offer to add catalogs by hand; the
 * second only to the scan of the drives.
 */
const PATIENCE_MS = 10_000
const SCAN_PATIENCE_MS = 15_000

/** Waits for the catalogs and helps to find more when they hold too few images. Once the builder shows, it stays. */
export function StyleBuilderWizard({ styleId }: { styleId: string }) {
  const { catalogList, noIndexedCatalogs, manuallyAddCatalogs } = useCatalogList()
  const [step, setStep] = useState<WizardStep>('profileBuilderLoading')
  // The updater looks at the latest step, not at that of the last render. This matters when two
  // moves meet: a child's effect runs before the wizard's, so the loading step may ask for the
  // drives prompt just before the wizard asks for the builder. The builder wins in either order.
  const goTo = (next: WizardStep) => setStep(now => (now === 'profileBuilder' ? now : next))
  const { ids, counted, judged, isEnough } = useImageThreshold(catalogList)
  const isLate = useDelayedTrue(PATIENCE_MS)
  const hasNewDrive = useNewDrive(step === 'connectDrivesPrompt' || step === 'scanningDrivesMessage')

  // On returning to the tab, the photographer sees the builder as it was, without waiting.
  const [isReturning] = useState(() => !!styleBuilderTabMemory.getTabContext(styleId)?.formValues)
  const isWaiting = catalogList.isLoading && !isReturning
  useRunOnce(() => isReturning || trackTrainingView('style_builder_loading', ids))
  // As an effect event it sees the current step and counts without being a dependency, so a new
  // count alone does not run the effect again.
  const openBuilder = useEffectEvent(() => {
    if (isEnough) trackTrainingView('style_builder_loading_threshold_reached', { ...judged, step })
    goTo('profileBuilder')
  })
  // Enough images do not suffice while the list is still loading, but a returning photographer
  // passes regardless of both.
  const isReady = isReturning || (isEnough && !isWaiting)
  useEffect(() => {
    if (isReady) openBuilder()
  }, [isReady])

  // Skipping the scan can lead here before the list has loaded. The form derives its starting
  // filters and selections from that list, so it is mounted only afterwards; a later reload does
  // not unmount it, which would discard the form.
  if (step === 'profileBuilder')
    return (
      <KeepOnceReady isReady={!isWaiting}>
        <StyleBuilderFormHost {...{ styleId, catalogList, manuallyAddCatalogs }} />
      </KeepOnceReady>
    )
  // Takes precedence over the steps below, whichever is current. The wait gives indexing time to
  // bring up a first catalog before the photographer is asked for one.
  if (!isWaiting && noIndexedCatalogs && isLate)
    return (
      <ManualAddCatalogsPage
        manuallyAddCatalogs={async () => {
          await manuallyAddCatalogs()
          goTo('profileBuilderLoading') // read them first, because connecting a drive may not be necessary
        }}
      />
    )
  switch (step) {
    case 'connectDrivesPrompt':
      return (
        <ConnectDrivesScreen
          goForward={() => {
            const data = { ...counted, found_new_mounted_drives: true }
            trackTrainingView('style_builder_loading_connect_drives_next_pressed', data)
            catalogDiscoveryManager.startDiscovery()
            goTo('scanningDrivesMessage')
          }}
        />
      )
    case 'scanningDrivesMessage':
      return <ScanningDrivesStep setCurrentStep={goTo} {...{ catalogList, hasNewDrive }} />
    case 'insufficientImagesMessage':
      return (
        <InsufficientImagesScreen
          numImagesDetected={catalogList.totalAvailable}
          numMinImages={judged.threshold}
          onTryAgain={() => {
            trackTrainingView('style_builder_loading_insufficient_images_try_again_pressed', counted)
            // Back to the prompt, not to the scan, because only its button starts a new discovery.
            goTo('connectDrivesPrompt')
          }}
          onContactSupport={() => {
            trackTrainingView('style_builder_loading_insufficient_images_artist_style_pressed', counted)
            contactSupport()
          }}
        />
      )
    default:
      return (
        <BuilderLoadingStep
          catalogList={catalogList}
          isWaiting={isWaiting}
          goForward={() =>
            goTo(draftProfileOpened.skipInsufficientImagesCheck ? 'profileBuilder' : 'connectDrivesPrompt')
          }
        />
      )
  }
}

/** Shows its content as soon as everything is known, and keeps showing it. */
function KeepOnceReady({ isReady, children }: { isReady: boolean; children: ReactNode }) {
  const [wasReady, setWasReady] = useState(isReady)
  if (isReady && !wasReady) setWasReady(true)
  return wasReady ? children : <ResolvingCatalogsScreen />
}

interface StepProps {
  catalogList: CatalogList
}

function BuilderLoadingStep(props: StepProps & { isWaiting: boolean; goForward: () => void }) {
  const { catalogList, isWaiting, goForward } = props
  const { judged, isTooFew } = useImageThreshold(catalogList)
  const isLate = useDelayedTrue(PATIENCE_MS)
  // Moves on early only when catalogs exist and their complete counts fall short. With no catalogs
  // at all it waits for the time limit, which applies whatever the counts are.
  useOnce(isLate || (isTooFew && !isWaiting && catalogList.catalogCount > 0), () => {
    trackTrainingView('style_builder_loading_intially_under_threshold', judged)
    goForward()
  })
  return <ResolvingCatalogsScreen />
}

function ScanningDrivesStep(props: StepProps & { setCurrentStep: (step: WizardStep) => void; hasNewDrive: boolean }) {
  const { catalogList, setCurrentStep, hasNewDrive } = props
  const { judged, isTooFew, ids } = useImageThreshold(catalogList)
  const areSearched = areDrivesSearched(useDriveCatalogScanState())
  const isLate = useDelayedTrue(SCAN_PATIENCE_MS)
  useRunOnce(() => trackTrainingView('style_builder_loading_scanning_all_drives', ids))
  // A newly mounted drive replaces the waiting time, but not the other two conditions: the drives
  // must have been searched and the counts complete. When there are enough images, nothing happens
  // here, because the wizard opens the builder.
  useOnce((hasNewDrive || isLate) && areSearched && isTooFew, () => {
    trackTrainingView('style_builder_loading_scanning_all_drives_under_threshold', judged)
    setCurrentStep('insufficientImagesMessage')
  })
  const skip = () => {
    trackTrainingView('style_builder_loading_scanning_all_drives_skip_pressed', judged)
    // Skipping is allowed below the threshold, so the builder must cope with few images or none.
    setCurrentStep('profileBuilder')
  }
  const link = (text: ReactNode) => <LinkButton onClick={skip}>{text}</LinkButton>
  return (
    <StyleScreen
      title={<Message id="profiles.new.scanningDrives.title" />}
      description={<Message id="profiles.new.scanningDrives.description" values={{ link }} />}
    >
      <Spinner variant="edit" />
    </StyleScreen>
  )
}

/** Decides whether the catalogs hold enough images for a preset. Until all are counted, it never reports too few. */
function useImageThreshold({ totalAvailable, isAnyCatalogLoading, areCountsComplete }: CatalogList) {
  const [style_id, style_creation_id] = useCurrentStyleIds()
  const ids = { style_id, style_creation_id }
  const counted = { ...ids, number_available_images: totalAvailable }
  const threshold = starterProfileMinImages.get()
  // A partial count can prove that there are enough, but not that there are too few. With a
  // threshold of 100, 120 images counted so far are enough, 80 leave both flags false while
  // counting goes on, and 80 after the last count are too few.
  const isEnough = totalAvailable >= threshold
  const isTooFew = !isEnough && !isAnyCatalogLoading && areCountsComplete
  return { ids, counted, judged: { ...counted, threshold }, isEnough, isTooFew }
}

/**
 * Notices drives mounted while isWatching is true. The result is never set back, so a drive
 * connected during the prompt still counts in the scanning step, and also after another try.
 */
function useNewDrive(isWatching: boolean): boolean {
  const [hasNewDrive, setHasNewDrive] = useState(false)
  const onDriveMounted = useCallback(() => setHasNewDrive(true), [])
  useMountedDrives({ onDriveMounted: isWatching ? onDriveMounted : undefined })
  return hasNewDrive
}

/** Runs `act` whenever the condition becomes true. */
function useOnce(isTrue: boolean, act: () => void): void {
  // The effect depends on the condition alone, while the effect event calls the act of the latest
  // render. Passing a new function each time therefore does not run it again.
  const run = useEffectEvent(act)
  useEffect(() => {
    if (isTrue) run()
  }, [isTrue])
}
