import { useEffect, useMemo } from 'react'
import { useSelector } from 'react-redux'
import { useLocation } from 'react-router'
import { track } from '../../../analytics/events/track.ts'
import { routes } from '../../../core/routes.ts'
import { appStore, type RootState } from '../../../core/store.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { groupProfilesBySection } from '../../model/profile.ts'
import { styleQueries } from '../../profiles.ts'
import { profilesActions } from '../../profilesState.ts'
import { ProfilesPreviewLayout } from './ProfilesPreviewLayout.tsx'

/** Shows all usable presets with sample photographs of each. */
export function ProfilesPreviewsPage() {
  const query = new URLSearchParams(useLocation().search)
  const selectedProfileId = query.get('selectedProfileId') ?? ''
  const showModal = useShowModal()
  const profiles = usePreviewableProfiles()
  const isSuggested = useSelector(({ profiles }: RootState) => profiles.promptToUsePresets.includes(selectedProfileId))
  useEffect(() => {
    if (isSuggested) appStore.dispatch(profilesActions.clearPromptToUsePresets())
  }, [isSuggested])
  return (
    <ProfilesPreviewLayout
      profiles={profiles}
      selectedProfileId={selectedProfileId}
      showTour={query.get('newProfileTour') === 'true'}
      onProfileChange={({ id }) => {
        track('preview_select_style', {})
        tabManager.setRoute(`${routes.profilesPreviews}?${new URLSearchParams({ selectedProfileId: id })}`)
      }}
      onUseProfileClick={profile => {
        track('style_preview_use_style_clicked', { styleId: profile.id })
        showModal({ type: 'use-style-project-selector', profile })
      }}
    />
  )
}

/** Returns them in the order of the list: personal ones, built-in ones, those of artists. */
export function usePreviewableProfiles() {
  const { data } = styleQueries.endpoints.getProfiles.useQuery()
  return useMemo(() => {
    const { personal, core, artist } = groupProfilesBySection((data ?? []).filter(({ hasModel }) => hasModel))
    return [...personal, ...core, ...artist]
  }, [data])
}
