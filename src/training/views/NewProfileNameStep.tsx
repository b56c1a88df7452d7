/*
 * Runs the first step of making a preset, which needs no input. While the program has been offline
 * since the step opened, an offline page is shown; once there is a connection, `Creation` mounts
 * and starts the work. `useCreation` then finds a free name, creates the preset and swaps the
 * draft's tab for the preset's own. One creation id, made when the step opens, links the
 * statistics events to the stored preset.
 */
import { useState } from 'react'
import { useDispatch } from 'react-redux'
import { sendSilentSupportPack } from '../../analytics/supportPack.ts'
import { useIsOffline } from '../../clients/cloud/useIsOffline.ts'
import type { AppDispatch } from '../../core/store.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { styleQueries } from '../../styles/profiles.ts'
import { profilesActions } from '../../styles/profilesState.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { useRunOnce } from '../../ui/useRunOnce.ts'
import { DRAFT_PROFILE_TAB } from '../tabs.ts'
import { trackTrainingView } from './events.ts'
import { StyleBuilderOfflinePage } from './StyleBuilderOfflinePage.tsx'
import { ResolvingCatalogsScreen } from './screens.tsx'

const ERROR_SHOWN_AFTER_MS = 500
const { getProfiles, createProfile, deleteProfiles } = styleQueries.endpoints

/** Creates a new preset with the next free name and turns the draft's tab into its own. */
export function NewProfileNameStep() {
  const isOffline = useIsOffline()
  // Goes from false to true and never back. If the connection drops during the creation,
  // `Creation` stays mounted and does not start a second time when it returns.
  const [wasOnline, setWasOnline] = useState(!isOffline)
  // Setting state while rendering makes React render again at once, and the check of `wasOnline`
  // prevents a loop.
  if (!isOffline && !wasOnline) setWasOnline(true)
  // The initializer runs only on the first render, so the id stays the same when `Offline` gives
  // way to `Creation`.
  const [profileCreationId] = useState(() => crypto.randomUUID())
  useRunOnce(() => trackTrainingView('style_creation_started', { style_creation_id: profileCreationId }))
  const Step = wasOnline ? Creation : Offline
  return <Step profileCreationId={profileCreationId} />
}

interface StepProps {
  profileCreationId: string
}

function Creation({ profileCreationId }: StepProps) {
  const create = useCreation(profileCreationId)
  useRunOnce(() => {
    trackTrainingView('style_builder_loading', { style_creation_id: profileCreationId })
    void create()
  })
  return <ResolvingCatalogsScreen />
}

function Offline({ profileCreationId }: StepProps) {
  useRunOnce(() => {
    trackTrainingView('style_builder_offline_error_page_shown', { style_creation_id: profileCreationId })
    sendSilentSupportPack()
  })
  return <StyleBuilderOfflinePage />
}

function useCreation(profileCreationId: string) {
  const { t } = useTranslation()
  const dispatch = useDispatch<AppDispatch>()
  const { entityType, entityId } = DRAFT_PROFILE_TAB

  return async () => {
    // If the list cannot be loaded, it counts as empty and the search for a name starts from 1
    // with no names taken.
    const { data: styles = [] } = await dispatch(getProfiles.initiate())
    const names = new Set(styles.map(({ name }) => name))
    let count = 1
    const nameOf = (count: number) => t({ id: 'profiles.new.name.default', values: { count } }) as string
    // Takes the lowest free number: with 1 and 3 in use, the new preset gets 2. The translated
    // text must contain the count, or the loop would not end once that name is taken.
    while (names.has(nameOf(count))) count++

    const { data: style } = await dispatch(createProfile.initiate({ name: nameOf(count) }))
    if (!style) {
      await new Promise(resolve => setTimeout(resolve, ERROR_SHOWN_AFTER_MS))
      toast.error({ messageId: 'profiles.new.name.submit.error' }, { survivesNavigation: true }) // the tab closes next
      // The photographer may have moved to another tab during the wait, and that one must keep its
      // focus.
      if (tabManager.getActiveTab()?.entityType === entityType) tabManager.blur({ trigger: 'profile_creation_error' })
      return
    }
    const profileId = style.id
    // Stored before the tab changes, so the creation id can already be looked up when the preset's
    // page appears.
    dispatch(profilesActions.profileCreated({ profileId, profileCreationId }))
    const next = { type: 'entity', entityType: 'profile', entityId: profileId, route: null } as const
    const isWanted = tabManager.replaceByEntity(entityType, entityId, next, { trigger: 'style_created' })
    if (!isWanted) void dispatch(deleteProfiles.initiate([profileId])) // its tab was closed meanwhile
  }
}
