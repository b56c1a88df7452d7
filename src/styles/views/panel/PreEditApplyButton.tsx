/*
 * Draws the button that gives the active photograph's preset to others, and carries out the click.
 * Rendering takes its values from hooks, whereas the click reads the store afresh and gathers
 * project, photograph, preset and scope in one target. The target is checked for presets that
 * would be lost, confirmed by the user if there are some, and then dispatched and tracked. A
 * selection skips the confirmation.
 */
import { useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { finishNow } from '../../../core/afterPaint.ts'
import { getById } from '../../../core/idMap.ts'
import { appStore, type RootState } from '../../../core/store.ts'
import { selectActiveImageId } from '../../../images/select.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { selectProfileById } from '../../profiles.ts'
import { type PreEditScope, selectPreEditScope, usePreEditScope } from '../../scope.ts'
import { selectAssetStylesForProject, selectStyleIdForImage } from '../../select.ts'
import { noPresetId, preEditActions } from '../../state.ts'

/** Returns the preset of the active photograph. Undefined without one, and while presets are switched off. */
const selectPresetId = (state: RootState) => {
  const imageId = selectActiveImageId(state)
  return imageId === null ? undefined : selectStyleIdForImage(state, imageId)
}
/**
 * Empty when no profile is found for the id, so that the messages always have a string to insert.
 */
const selectPresetName = (state: RootState) => selectProfileById(state, selectPresetId(state))?.name ?? ''

/** Gives the preset of the active photograph to the selected ones, or to all that are shown. */
export function PreEditApplyButton() {
  const showModal = useShowModal()
  const { mode, ids, applied } = usePreEditScope()
  const presetId = useSelector(selectPresetId)
  // Label and tooltip share these values and so describe the same state.
  const text = {
    isSelection: mode === 'selection',
    applied,
    count: ids.length,
    preset: useSelector(selectPresetName),
  }

  function apply() {
    finishNow() // the next photograph may already be on screen
    const state = appStore.getState()
    const target = targetOf(state)
    // The disabled state of the button dates from the last render, so the fresh state may no
    // longer offer anything to apply.
    if (!target) return
    const { projectId, styleId, scope } = target
    // Bound to the target of the click. A later confirmation gives that preset to those
    // photographs, even if another one has become active in the meantime.
    const give = () => applyTo(target)
    // The later entries win over the spread ones, so the dialog shows the name and count of the
    // click, not of the last render.
    const { isSelection, preset, count } = { ...text, preset: selectPresetName(state), count: scope.ids.length }
    if (isSelection || !hasOtherPresets(state, target)) return give()
    // Taking presets away has a wording of its own, which names no preset.
    const isNone = styleId === noPresetId
    showModal({
      type: 'confirmation',
      options: {
        type: 'warning',
        title: <Message id={isNone ? 'preEdit.applyAll.confirmNoPreset.title' : 'preEdit.applyAll.confirm.title'} />,
        description: isNone ? (
          <Message id="preEdit.applyAll.confirmNoPreset.description" values={{ count }} />
        ) : (
          <Message id="preEdit.applyAll.confirm.description" values={{ preset, count }} />
        ),
        confirmText: <Message id="preEdit.applyAll.confirm.confirm" />,
        cancelText: <Message id="preEdit.applyAll.confirm.cancel" />,
        // Another project may be open by the time the dialog is confirmed. The confirmation then
        // changes nothing.
        onConfirm: () => projectId === appStore.getState().projects.activeProjectId && give(),
      },
    })
  }

  return (
    <Tooltip
      text={presetId && <PreEditApplyTooltip {...text} isNone={presetId === noPresetId} />}
      orientation="left"
      contentContainerClassName="w-[220px]"
      className="w-full"
    >
      <Button
        data-testid="preset-apply-all"
        disabled={!presetId || applied || !ids.length}
        onClick={apply}
        disablePadding
        uppercase={false}
        className="h-[35px] w-full"
      >
        <PreEditApplyLabel {...text} />
      </Button>
    </Tooltip>
  )
}

interface ApplyText {
  isSelection: boolean
  applied: boolean
  count: number
  preset: string
}

function PreEditApplyLabel({ isSelection, applied, count }: ApplyText) {
  if (applied) return <Message id={isSelection ? 'preEdit.applySelection.applied' : 'preEdit.applyAll.applied'} />
  return <Message id={isSelection ? 'preEdit.applySelection.button' : 'preEdit.applyAll.button'} values={{ count }} />
}

function PreEditApplyTooltip({ isSelection, applied, count, preset, isNone }: ApplyText & { isNone: boolean }) {
  // The prefix depends on the scope and the tests below add the ending. An applied selection
  // without a preset gives `preEdit.applySelection.tooltipAppliedNoPreset`.
  const of = isSelection ? 'preEdit.applySelection' : 'preEdit.applyAll'
  // The combined case has to come first, because each of the next two tests would match it as
  // well.
  if (applied && isNone) return <Message id={`${of}.tooltipAppliedNoPreset`} />
  if (applied) return <Message id={`${of}.tooltipApplied`} values={{ preset }} />
  if (isNone) return <Message id={`${of}.tooltipNoPreset`} values={{ count }} />
  return <Message id={`${of}.tooltip`} values={{ preset, count }} />
}

/**
 * Everything that one click acts on. All of it is read from the same state, so the preset belongs
 * to this photograph and the scope to this project.
 */
interface Target {
  projectId: string
  imageId: string
  styleId: string
  scope: PreEditScope
}

/** Returns the photographs and the preset at the moment of the click. */
function targetOf(state: RootState): Target | undefined {
  const projectId = state.projects.activeProjectId
  const imageId = selectActiveImageId(state)
  const styleId = selectPresetId(state)
  if (projectId === null || imageId === null || !styleId) return
  return { projectId, imageId, styleId, scope: selectPreEditScope(state) }
}

/** Whether other photographs have a preset that was chosen for them alone. It would be lost. */
function hasOtherPresets(state: RootState, { projectId, imageId, styleId, scope }: Target): boolean {
  const own = selectAssetStylesForProject(state, projectId)
  // Say `A` is being applied. A photograph with `A` of its own or with no entry loses nothing, but
  // one with `B` makes this true. The active photograph is skipped, since its preset is the one
  // being given.
  return scope.ids.some(id => {
    const ofImage = getById(own, id)
    return id !== imageId && ofImage !== undefined && ofImage !== styleId
  })
}

function applyTo({ projectId, imageId, styleId, scope: { mode, ids } }: Target): void {
  appStore.dispatch(
    mode === 'project'
      ? preEditActions.applyPresetToAll({ projectId, styleId, imageIds: ids })
      : preEditActions.setActivePreset({ projectId, styleId, assetId: imageId, selectedAssetIds: ids }),
  )
  // The absence of a preset is tracked as null, not as the id that stands for it in the store.
  track('pre_edit_preset_applied_to_all', {
    style_id: styleId === noPresetId ? null : styleId,
    image_count: ids.length,
    trigger: 'button',
    scope: mode === 'selection' ? 'selection' : 'all',
  })
}
