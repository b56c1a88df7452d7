/*
 * Connects the side panel's preset lists to the store. Selectors feed the lists, the counts and
 * the active preset down to the sections, and the callbacks that come back become dispatches and
 * analytics events. The handlers that change presets use nothing from the last render: each begins
 * with `now()` and does nothing without an open project. Choosing a preset also needs an active
 * photograph, adding one does not.
 */
import { useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { finishNow } from '../../../core/afterPaint.ts'
import { appStore, type RootState } from '../../../core/store.ts'
import { visibleSelectedImages } from '../../../filters/selection.ts'
import { selectActiveImageId } from '../../../images/select.ts'
import { useUiHost } from '../../../ui/host.tsx'
import { SidePanelFrame } from '../../../ui/layout/SidePanelFrame.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { InfoTooltipIcon } from '../../../ui/tooltips/InfoTooltipIcon.tsx'
import {
  selectActiveImageIsNonRaw,
  selectActiveProjectAppliedPresetIds,
  selectAppliedPresetList,
  selectAvailableArtistPresets,
  selectAvailableCorePresets,
  selectAvailablePersonalPresets,
  selectStyleIdForImage,
  selectStyleImageCounts,
} from '../../select.ts'
import { noPresetId, preEditActions } from '../../state.ts'
import { startStyleCreation } from '../../training.ts'
import { PreEditApplyButton } from './PreEditApplyButton.tsx'
import { PresetSections } from './PresetSections.tsx'
import { usePresetPreview } from './usePresetPreview.ts'

/** Shows the presets of the open shoot and how many of its photographs have each. */
export const PreEditPanel = () => (
  <SidePanelFrame
    headerText={<Message id="preEdit.panel.heading" />}
    headerAction={
      <InfoTooltipIcon
        text={<Message id="preEdit.panel.info.tooltip" />}
        alignment="right"
        contentContainerClassName="w-[220px]"
      />
    }
  >
    <PreEditPanelContent />
  </SidePanelFrame>
)

function PreEditPanelContent() {
  const { showShortcutToast } = useUiHost()
  const preview = usePresetPreview()
  const disabled = useSelector(selectActiveImageIsNonRaw)
  // Undefined means that there is no active photograph or no preset to mark, which differs from
  // `noPresetId`, a choice with a card of its own.
  const activeId = useSelector((state: RootState) => {
    const imageId = selectActiveImageId(state)
    return imageId === null ? undefined : selectStyleIdForImage(state, imageId)
  })
  return (
    <PresetSections
      applied={useSelector(selectAppliedPresetList)}
      // the others still have to be trained
      personal={useSelector(selectAvailablePersonalPresets).filter(({ hasModel }) => hasModel)}
      core={useSelector(selectAvailableCorePresets)}
      marketplace={useSelector(selectAvailableArtistPresets)}
      activeId={disabled ? undefined : activeId}
      noPresetImageCount={useSelector(selectStyleImageCounts).get(noPresetId) ?? 0}
      disabled={disabled}
      applyButton={<PreEditApplyButton />}
      onSelect={styleId => {
        // A click that could not be carried out shows no toast.
        if (!giveToSelection(styleId)) return
        // The two cases have different shortcuts, so each toast refers to the one that would have
        // done the same as the click.
        if (styleId === noPresetId)
          showShortcutToast('toggle-pre-edit', <Message id="viewer.toast.suffix.toggleNoPreset" />)
        else showShortcutToast('cycle-applied-preset-forward', <Message id="viewer.toast.suffix.cycleAppliedPresets" />)
      }}
      onAdd={addPreset}
      onRemove={removePreset}
      onReorder={reorderPresets}
      onHover={preview.show}
      onHoverEnd={preview.end}
      onTrain={() => {
        track('pre_edit_train_preset_cta_clicked', {})
        startStyleCreation({ trigger: 'pre_edit_panel_cta' })
      }}
    />
  )
}

/** Returns the state at the moment of the click, for the handlers. */
function now() {
  // Has to run before the state is read, or the handlers could act on the photograph that was
  // active before.
  finishNow() // the next photograph may already be on screen
  const state = appStore.getState()
  return { state, projectId: state.projects.activeProjectId, imageId: selectActiveImageId(state) }
}

/**
 * Gives the preset to the active photograph and the visible selected ones. Returns false, with
 * nothing dispatched or tracked, if no project or no photograph is active.
 */
function giveToSelection(styleId: string): boolean {
  const { state, projectId, imageId } = now()
  if (projectId === null || imageId === null) return false
  const selected = visibleSelectedImages(state).map(({ id }) => id)
  // Choosing a real preset also switches presets on. Choosing none leaves the switch as it is.
  if (styleId !== noPresetId) appStore.dispatch(preEditActions.setEnabled(true))
  appStore.dispatch(
    preEditActions.setActivePreset({ projectId, styleId, assetId: imageId, selectedAssetIds: selected }),
  )
  // The active photograph counts even when nothing is selected, so the target count is at least 1:
  // no selected photographs give 1, three give 3.
  track('pre_edit_active_preset_changed', {
    style_id: styleId === noPresetId ? null : styleId,
    trigger: 'click',
    project_id: projectId,
    image_id: imageId,
    target_count: Math.max(1, selected.length),
  })
  return true
}

/** The active photograph shows a new preset at once. */
function addPreset(styleId: string, method: 'plus_button' | 'drag'): void {
  const { projectId, imageId } = now()
  // Only the project is required. Without an active photograph the preset still joins the shoot
  // but is given to none.
  if (projectId === null) return
  appStore.dispatch(preEditActions.setEnabled(true))
  // The preset joins the shoot's list before it is made active below, so the photograph never
  // points to one that the list lacks.
  appStore.dispatch(preEditActions.addToApplied({ projectId, styleId }))
  track('pre_edit_preset_added', { style_id: styleId, method })
  // No selected ids are passed here. A click on an applied card names the whole visible selection,
  // but adding names just the active photograph.
  if (imageId !== null) appStore.dispatch(preEditActions.setActivePreset({ projectId, styleId, assetId: imageId }))
}

function removePreset(styleId: string, method: 'minus_button' | 'drag'): void {
  const { state, projectId } = now()
  // An id that is not in the shoot's list is ignored, so a repeated request for the same preset is
  // neither dispatched nor tracked twice.
  if (projectId === null || !selectActiveProjectAppliedPresetIds(state).includes(styleId)) return
  appStore.dispatch(preEditActions.removeFromApplied({ projectId, styleId }))
  track('pre_edit_preset_removed', { style_id: styleId, method })
}

function reorderPresets(fromIndex: number, toIndex: number): void {
  const { projectId } = now()
  // A new order is stored but, unlike adding and removing, not tracked.
  if (projectId !== null) appStore.dispatch(preEditActions.reorderApplied({ projectId, fromIndex, toIndex }))
}
