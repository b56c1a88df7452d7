/*
 * Renders a line of text with a button that starts copying from a card. The drives are read in
 * advance and again whenever one is mounted or unmounted, so a click can usually decide at once.
 * Depending on the drives and the quickIngest flag, the click leads to a prompt for the card that
 * was found or to the tab for a new project.
 */
import { useEffect, useRef } from 'react'
import type { DriveAttributes } from '../../../../platform/engine/contract.ts'
import { engineEventBus } from '../../../clients/engine/events.ts'
import { request } from '../../../clients/engine/request.ts'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { trackAddAssets } from '../../create/createProject.ts'
import { quickIngestOffer } from '../../model/quickIngestOffer.ts'
import { openDraftProject } from '../../tabs/open.ts'

/** Offers to copy photographs from a card. */
export function IngestLine() {
  const pluggedDrives = usePluggedDrives()
  const showModal = useShowModal()
  const { enabled: isQuick } = useFeatureFlag('quickIngest')

  async function ingest() {
    trackAddAssets('ingest')
    const offer = quickIngestOffer(await pluggedDrives())
    // The prompt replaces the draft tab, hence the return. With the flag off, or with no suitable
    // offer, the click goes on to the draft.
    if (isQuick && offer.shouldShow) {
      showModal({ type: 'quick-ingest-prompt', mountPoint: offer.mountPoint, entrypoint: 'manual_ingest' })
      return
    }
    if (isQuick && !offer.shouldShow) {
      // The number of cards is added for this one reason. Otherwise count is false, and spreading
      // false adds no fields.
      const count = offer.reason === 'multiple_digital_cards' && { number_of_cards_mounted: offer.numberOfCardsMounted }
      trackAnalyticsEvent({ topic: 'quick_ingest_modal_not_opened', data: { reason: offer.reason, ...count } })
    }
    openDraftProject({ trigger: 'ingest_cta_from_new_project', mountPoint: '' })
  }

  return (
    <p className="mt-6 text-14">
      <Message
        id="newProject.source.ingest"
        values={{
          // The message supplies the button's text, so a translation can place the button anywhere
          // in the sentence.
          button: text => (
            <button type="button" data-testid="trigger-new-ingest" onClick={ingest} className="font-semibold underline">
              {text}
            </button>
          ),
        }}
      />
    </p>
  )
}

/**
 * Returns a function that reads the plugged-in drives. It is up to date, and waits for the first answer if necessary.
 */
function usePluggedDrives(): () => Promise<readonly DriveAttributes[]> {
  // Keeps the promise and not its result, so a click during a reading waits for that reading. A
  // ref is enough because nothing on screen depends on the drives.
  const latest = useRef<Promise<readonly DriveAttributes[]>>(undefined)
  useEffect(() => {
    const read = () => {
      latest.current = readDrives()
    }
    // The events report only changes, so drives that were plugged in earlier need this first
    // reading.
    read()
    const stops = (['drive_mounted', 'drive_unmounted'] as const).map(name => engineEventBus.addListener(name, read))
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return async () => (await latest.current) ?? []
}

/**
 * The answer may hold one drive or a list. Wrapping it in an array and flattening one level gives
 * a list in both cases: a single drive becomes a list of one, and a list of two stays two. Without
 * data the result is an empty list.
 */
async function readDrives(): Promise<readonly DriveAttributes[]> {
  const { data } = await request('listDrives', {})
  return data ? [data.data].flat().map(({ attributes }) => attributes) : []
}
