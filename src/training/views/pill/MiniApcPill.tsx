import { useSelector } from 'react-redux'
import { apcButtonLocationsSchema } from '../../../clients/flags/payloads.ts'
import { useFlagVariantValue } from '../../../clients/flags/useFlags.ts'
import type { RootState } from '../../../core/store.ts'
import { appStore } from '../../../core/store.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { selectCachedProfiles } from '../../../styles/profiles.ts'
import { profilesActions } from '../../../styles/profilesState.ts'
import { startStyleCreation } from '../../../styles/training.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { AUTOMATIC_BUILDER_TAB, apcController, useApc } from '../../automatic/controller.ts'
import { catalogListStore } from '../../catalogs/catalogList.ts'
import { trackTrainingView } from '../events.ts'
import { MiniApcPillButton } from './MiniApcPillButton.tsx'

const showBuilder = (trigger: string) => tabManager.open(AUTOMATIC_BUILDER_TAB, { trigger })

/** Stays visible in the title bar: it starts automatic preset creation and shows its progress. */
export function MiniApcPill() {
  const apc = useApc()
  const hasPersonalPreset = useSelector(({ profiles }: RootState) => profiles.hasEverCreatedPersonalProfile === 'yes')
  const shouldPromptToUsePreset = useSelector(selectHasNewPreset)
  const { value: training } = useFlagVariantValue('manualPresetTraining', apcButtonLocationsSchema)
  return (
    <Tooltip
      disabled={apc.currentStatus !== 'progress' || apc.miniApcPillOpen}
      text={<Message id="toolbar.miniApcPill.progress.tooltip" values={{ currentProgress: apc.progressPercentage }} />}
    >
      <MiniApcPillButton
        apcStatus={apc.currentStatus}
        currentProgressStep={apc.currentProgressStep}
        progressPercentage={apc.progressPercentage}
        isWaiting={!!apc.missingFolder}
        remainingTime={apc.remainingTime}
        styleCreationId={apc.styleCreationId}
        showManualPresetTrainingOption={training.buttonLocations.apcPill}
        {...{ hasPersonalPreset, shouldPromptToUsePreset }}
        open={apc.miniApcPillOpen}
        setOpen={open => {
          if (open && shouldPromptToUsePreset) appStore.dispatch(profilesActions.clearPromptToUsePresets())
          apc.setMiniApcPillOpen(open)
        }}
        onStartApc={() => startStyleCreation({ trigger: 'mini_asc_train_profile_menu_item_clicked' })}
        onStartManualTraining={() =>
          startStyleCreation({ trigger: 'mini_asc_train_profile_manually_clicked', forceManual: true })
        }
        goToNewProfileTab={() => showBuilder('mini_apc_pill')}
        onCancelTraining={() => {
          apc.reset()
          trackTrainingView('mini_asc_cancel_training_button_clicked', circumstances())
        }}
        onTroubleshoot={() => {
          showBuilder('mini_apc_pill_menu_troubleshoot')
          trackTrainingView('mini_asc_troubleshoot_button_clicked', circumstances())
        }}
      />
    </Tooltip>
  )
}

/** Whether a preset of the last run is ready and the photographer has not looked at it yet. */
const selectHasNewPreset = (state: RootState): boolean =>
  state.profiles.promptToUsePresets.length > 0 &&
  selectCachedProfiles(state).some(
    ({ id, status, modelIsDownloaded }) =>
      status === 'complete' && modelIsDownloaded && state.profiles.promptToUsePresets.includes(id),
  )

function circumstances() {
  const { currentStatus, styleCreationId } = apcController.getSnapshot()
  return {
    asc_status: currentStatus,
    style_creation_id: styleCreationId,
    total_available_images: catalogListStore.getSnapshot().totalAvailable,
  }
}
