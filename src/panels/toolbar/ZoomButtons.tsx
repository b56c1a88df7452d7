/*
 * Lets the user switch between the fitted photograph and the zoomed one, and pick a zoom level
 * from a menu. The two buttons are the halves of a single state in the store: exactly one is
 * active at a time, and both call the same toggle. The menu lists the levels that the viewer
 * currently offers and marks the one in effect.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { selectZoomActive } from '../../images/select.ts'
import { ActiveToolbarUnderline } from '../../ui/buttons/ActiveToolbarUnderline.tsx'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { ChevronDownIcon } from '../../ui/icons/chevrons.tsx'
import { ZoomIcon } from '../../ui/icons/ZoomIcon.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { chooseZoomPreset, toggleZoom } from '../../viewer/zoom.ts'
import { selectEffectiveZoomPreset, selectOfferedZoomPresets } from '../../viewer/zoomView.ts'

/** Buttons to show the whole photograph or to zoom in, and the zoom level. */
export function ZoomButtons() {
  const { t } = useTranslation()
  // Since the action is a toggle, each button calls it only from the opposite state. Without that
  // check, a click on the active button would switch to the other mode.
  const isZoomed = useSelector(selectZoomActive)
  return (
    <div className="flex items-center gap-1">
      <ToolbarButton
        isActive={!isZoomed}
        tooltipText={t('toolbar.zoomButtons.fitImageToWindow')}
        orientation="below"
        className="px-2 text-13"
        onClick={() => isZoomed && toggleZoom('toolbar')}
      >
        <Message id="toolbar.zoomButtons.fit" />
        {!isZoomed && <ActiveToolbarUnderline />}
      </ToolbarButton>
      <ToolbarButton
        isActive={isZoomed}
        label={t('toolbar.zoomButtons.zoomMode')}
        tooltipText={t('toolbar.zoomButtons.zoomMode')}
        tooltipShortcut="toggle-zoom-to-face"
        orientation="below"
        onClick={() => isZoomed || toggleZoom('toolbar')}
      >
        <ZoomIcon active={isZoomed} />
        {isZoomed && <ActiveToolbarUnderline />}
      </ToolbarButton>
      <ZoomPresetMenu />
    </div>
  )
}

function ZoomPresetMenu() {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  // The offered levels and the current one come from separate selectors. A tick appears only if
  // the current level equals an offered one exactly.
  const offered = useSelector(selectOfferedZoomPresets)
  const current = useSelector(selectEffectiveZoomPreset)
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={t('toolbar.zoomButtons.zoomPreset')}
      buttonTooltipText={t('toolbar.zoomButtons.zoomPreset')}
      icon={<ChevronDownIcon />}
      buttonClassName="flex h-[30px] w-4 items-center justify-center rounded-sm text-shadyLady hover:bg-ballBearing dark:text-tyranus dark:hover:bg-white/10"
      items={offered.flatMap(preset => {
        // Only the level 1 gets dividers, one on each side. For the others this is false, so 0.5
        // yields false, the item "50%" and false.
        const divider = preset === 1 && ({ type: 'divider' } as const)
        // Rounding keeps fractions readable: 0.333 becomes "33%".
        const percent = `${Math.round(100 * preset)}%`
        const content = preset === 1 ? percent + t('toolbar.zoomButtons.recommended') : percent
        const isSelected = preset === current
        return [divider, { type: 'tick', content, isSelected, onClick: () => chooseZoomPreset(preset) }, divider]
      })}
    />
  )
}
