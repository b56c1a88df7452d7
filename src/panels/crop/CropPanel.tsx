import { Lock, LockOpen, RectangleHorizontal, RotateCcw, RotateCw } from 'lucide-react'
import { useEffect } from 'react'
import { flushSync } from 'react-dom'
import { useDispatch, useSelector } from 'react-redux'
import { finishNow } from '../../core/afterPaint.ts'
import { routes } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { isNoCrop } from '../../images/model/crop.ts'
import { flipped } from '../../images/model/cropGeometry.ts'
import { selectActiveImage, selectCropPanelOpen } from '../../images/select.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { isMenuOpen } from '../../ui/keys/focusReturn.ts'
import { useDocumentKey } from '../../ui/keys/useDocumentKey.ts'
import { useEnterKey } from '../../ui/keys/useEnterKey.ts'
import { PanelSectionHeader, SidePanelFrame } from '../../ui/layout/SidePanelFrame.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Select } from '../../ui/menus/Select.tsx'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { rotateImage } from '../../viewer/ratings.ts'
import {
  chooseRatio,
  chosenRatio,
  cropFrame,
  editCrop,
  endCropping,
  flushCrop,
  levelCrop,
  recogniseRatio,
  resetCrop,
} from './editing.ts'
import { LevelControl } from './LevelControl.tsx'
import { flippedKey, isRatioKey, ratioKeys, ratioLabelId } from './model/ratios.ts'
import {
  selectCropAspectRatio,
  selectCurrentCrop,
  selectIsAspectRatioLocked,
  setAspectRatioLock,
  updateCropAspectRatio,
} from './state.ts'

/** The panel beside the photograph while it is cropped. */
export function CropPanel() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const showModal = useShowModal()
  const image = useSelector(selectActiveImage)
  const isInGrid = useSelector(selectRoute) === routes.projectOpenGridView
  const hasModal = !!useSelector(selectActiveModal)
  const ratio = useSelector(selectCropAspectRatio)
  const isLocked = useSelector(selectIsAspectRatioLocked)
  const crop = useSelector(selectCurrentCrop)
  useEffect(() => {
    if (isInGrid) endCropping('implicit_done')
  }, [isInGrid])

  function flip() {
    const frame = cropFrame()
    if (!frame) return
    dispatch(updateCropAspectRatio({ value: flippedKey(chosenRatio()) }))
    editCrop(flipped(frame), true)
  }
  function toggleAspectRatioLock() {
    if (isLocked) dispatch(updateCropAspectRatio({ value: 'custom' }))
    dispatch(setAspectRatioLock({ value: !isLocked }))
  }
  function reset() {
    resetCrop()
    recogniseRatio()
  }
  return (
    <SidePanelFrame
      headerText={t('viewModes.projectView.crop')}
      headerAction={
        <Button
          disablePadding
          minWidth={56}
          disabled={!crop || isNoCrop(crop)}
          onClick={reset}
          className="h-6 px-2 text-10"
        >
          {t('crop.panel.reset')}
        </Button>
      }
    >
      {!hasModal && <Keys />}
      <div className="flex flex-col gap-4 p-4">
        <Select
          label={String(t('crop.panel.aspectPrefix'))}
          prefix={t('crop.panel.aspectPrefix')}
          bordered
          value={isRatioKey(ratio) ? ratio : 'custom'}
          onChange={chooseRatio}
          options={ratioKeys.map(key => ({ type: 'item', value: key, label: t(ratioLabelId(key)) }))}
        />
        <div className="flex gap-2">
          <ToolbarButton
            label={String(t('crop.panel.flipAspectRatio'))}
            tooltipText={String(t('crop.panel.flipAspectRatio'))}
            onClick={flip}
          >
            <RectangleHorizontal size={16} aria-hidden />
          </ToolbarButton>
          <ToolbarButton
            label={String(t('crop.panel.lockAspectRatio'))}
            tooltipText={String(t('crop.panel.lockAspectRatio'))}
            isActive={isLocked}
            onClick={toggleAspectRatioLock}
          >
            {isLocked ? <Lock size={16} aria-hidden /> : <LockOpen size={16} aria-hidden />}
          </ToolbarButton>
        </div>
        <LevelControl level={-(crop?.angle ?? 0) || 0} onChange={level => levelCrop(-level)} />
        <Button className="px-3" onClick={() => endCropping('done')}>
          {t('crop.panel.applyToPhoto')}
        </Button>
        <Button
          variant="secondary"
          className="px-3"
          disabled={!crop}
          onClick={() => {
            flushCrop()
            if (crop) showModal({ type: 'batch-crop', sourceCrop: crop })
          }}
        >
          {t('crop.panel.batchApply')}
        </Button>
      </div>
      <PanelSectionHeader headerText={t('crop.panel.rotate')} borderTop />
      <div className="flex gap-2 p-4">
        {(['CCW', 'CW'] as const).map(direction => (
          <ToolbarButton
            key={direction}
            label={String(t(direction === 'CCW' ? 'crop.panel.rotateLeft' : 'crop.panel.rotateRight'))}
            tooltipText={t(direction === 'CCW' ? 'crop.panel.rotateLeft' : 'crop.panel.rotateRight')}
            onClick={() => {
              flushCrop()
              if (image) rotateImage(image.id, direction)
            }}
          >
            {direction === 'CCW' ? <RotateCcw size={16} aria-hidden /> : <RotateCw size={16} aria-hidden />}
          </ToolbarButton>
        ))}
      </div>
    </SidePanelFrame>
  )
}

/** Handles Enter and Escape, which a dialog or an open menu needs for itself. */
function Keys() {
  useEnterKey(() => endCropping('done'))
  useDocumentKey('Escape', event => {
    if (isMenuOpen()) return
    flushSync(finishNow) // the last key may have led to another photograph, or ended cropping by zooming in
    if (!selectCropPanelOpen(appStore.getState())) return
    event.stopPropagation()
    if (!event.repeat) endCropping('esc') // a held key has just closed a menu or dialog
  })
  return null
}
