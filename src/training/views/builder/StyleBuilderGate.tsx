/*
 * Chooses between the builder wizard and an offline page for the style in the route, and remembers
 * once the network has been there.
 */
import { useState } from 'react'
import { useParams } from 'react-router'
import { sendSilentSupportPack } from '../../../analytics/supportPack.ts'
import { useIsOffline } from '../../../clients/cloud/useIsOffline.ts'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { trackTrainingView } from '../events.ts'
import { StyleBuilderOfflinePage } from '../StyleBuilderOfflinePage.tsx'
import { StyleBuilderWizard } from './StyleBuilderWizard.tsx'

/** The builder needs the network to open, but stays open when the connection breaks. */
export function StyleBuilderGate() {
  const { id = '' } = useParams()
  const isOffline = useIsOffline()
  const [wasOnline, setWasOnline] = useState(!isOffline)
  // Setting state while rendering makes React render again before showing anything, so the offline
  // page does not flash. The condition stops it after one pass, and nothing sets the flag back.
  if (!isOffline && !wasOnline) setWasOnline(true)
  return wasOnline ? <StyleBuilderWizard key={id} styleId={id} /> : <Offline />
}

function Offline() {
  useRunOnce(() => {
    trackTrainingView('style_builder_gate_wizard_offline_error_page_shown', {})
    sendSilentSupportPack()
  })
  return <StyleBuilderOfflinePage />
}
