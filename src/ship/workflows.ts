import { listen } from '../core/listeners.ts'
import { appStore } from '../core/store.ts'
import { selectUnfilteredDisplayedImageIds } from '../filters/select.ts'
import { getPromptManager } from '../guidance/promptManager.ts'
import { providePostOpenActions } from '../projects/postOpenActions.ts'
import type { Profile } from '../styles/profiles.ts'
import { profilesActions } from '../styles/profilesState.ts'
import { preEditActions } from '../styles/state.ts'
import { showModal } from '../ui/modal/state.ts'
import { shipManager } from './manager.ts'
import { isShipUnfinished } from './model/screens.ts'
import { shipFormValuesProjectSpecific, shipFormValuesStore } from './remembered.ts'

interface ShipRequest {
  trigger: string
  /** The style to edit with. With null, none is chosen. If undefined, the last choice stays. */
  profile?: Profile | null
}

/** Provides actions that can run once a shoot is open, and forgets a requested style when the shoot gets another one. */
export function shipWorkflow(): void {
  listen({
    actionCreator: preEditActions.applyPresetToAll,
    effect: ({ payload }) => forgetRequestedStyle(payload.projectId),
  })
  for (const actionCreator of [preEditActions.setActivePreset, preEditActions.cycleActivePreset])
    listen({
      actionCreator,
      effect({ payload: { projectId, selectedAssetIds = [] } }, { getState }) {
        const isWholeShoot = selectedAssetIds.length >= selectUnfilteredDisplayedImageIds(getState()).length
        if (isWholeShoot) forgetRequestedStyle(projectId)
      },
    })
  providePostOpenActions({
    'open-ship-modal'(argument, { projectId }) {
      const { trigger, profile } = argument as ShipRequest
      if (profile !== undefined) presetShipForm(projectId, profile)
      const ship = shipManager.getSnapshot()
      if (ship?.projectId === projectId && isShipUnfinished(ship)) return // a second one would end it
      setTimeout(() => appStore.dispatch(showModal({ type: 'ship', trigger })))
    },
    'show-apply-a-style-prompt-on-ship-button': () =>
      getPromptManager().requestPrompt('click-here-to-apply-a-style', {
        ignoreCooldown: true,
        showUntilExplicitlyClosed: true,
        allowMultiple: true,
      }),
  })
}

/** Makes the next form of this shoot start with editing switched on and this style chosen, not with a newer one. */
export function presetShipForm(projectId: string, profile: Profile | null): void {
  appStore.dispatch(profilesActions.setOverrideNextShipEditWithProfile(null))
  shipFormValuesProjectSpecific.set(projects => ({
    ...projects,
    [projectId]: { ...projects[projectId], edit: profile ? { selectedProfiles: [profile], isWished: true } : {} },
  }))
  shipFormValuesStore.set(({ edit }) => ({
    program: { toggledOn: true, shipTo: 'lightroomClassic' },
    edit: { ...edit, toggledOn: true },
  }))
}

/** Forgets the requested style, for example after the shoot was edited with it. */
export function forgetRequestedStyle(projectId: string): void {
  const remembered = shipFormValuesProjectSpecific.get()[projectId]
  if (!remembered?.edit?.isWished) return
  const { selectedProfiles } = remembered.edit
  shipFormValuesProjectSpecific.set(projects => ({
    ...projects,
    [projectId]: { ...remembered, edit: { selectedProfiles } },
  }))
}
