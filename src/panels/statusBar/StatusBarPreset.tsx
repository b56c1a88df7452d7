import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { selectActiveImageId, selectPreEditPanelOpen } from '../../images/select.ts'
import { selectProfileById } from '../../styles/profiles.ts'
import { selectStyleIdForImage } from '../../styles/select.ts'
import { noPresetId } from '../../styles/state.ts'
import { PreEditPresetIcon } from '../../styles/views/presetIcons.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Spinner } from '../../ui/progress/Spinner.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { useDelayedTrue } from '../../ui/useDelayedTrue.ts'
import { selectStyledRenderPending } from '../../viewer/select.ts'

export function StatusBarPreset() {
  const { t } = useTranslation()
  const styleId = useSelector((state: RootState) => {
    const imageId = selectActiveImageId(state)
    if (imageId === null || !selectIsFlagEnabled(state, 'prototypePreEditPanel')) return undefined
    return selectStyleIdForImage(state, imageId)
  })
  const presetName = useSelector((state: RootState) => selectProfileById(state, styleId)?.name)
  const panelOpen = useSelector(selectPreEditPanelOpen)
  const isPending = useSelector(selectStyledRenderPending)
  if (!styleId) return null
  const isNone = styleId === noPresetId
  const icon = <PreEditPresetIcon panelOpen={panelOpen} presetActive={!isNone} />
  const name = isNone ? t('viewer.statusBar.preset.noPreset') : presetName
  return (
    <Tooltip
      text={presetName && !isNone ? t({ id: 'viewer.statusBar.preset.tooltip', values: { presetName } }) : name}
      orientation="above"
      className="@max-[1000px]:hidden shrink-0 items-center justify-end gap-1 @min-[1200px]:w-24"
    >
      {isPending ? <PendingIcon>{icon}</PendingIcon> : icon}
      <span data-testid="status-bar-preset" className="@max-[1200px]:sr-only truncate">
        {name}
      </span>
    </Tooltip>
  )
}

const SPINNER_DELAY_MS = 200

/** Shows a spinner only after a delay, because most photographs appear with their preset sooner. */
const PendingIcon = ({ children }: { children: ReactNode }) =>
  useDelayedTrue(SPINNER_DELAY_MS) ? <Spinner variant="circular" size={12} /> : children
