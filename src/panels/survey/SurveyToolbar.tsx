/*
 * Offers the choice between whole photographs and faces and, for whole ones, between fitting and
 * zooming. It keeps no state of its own: each button reports the wanted value to the parent, which
 * passes the new state back. While zoomed, a navigator for the active photograph hangs below the
 * bar and works on the same view object as the tiles, so moving it moves all of them.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import type { Size } from '../../core/geometry.ts'
import { selectActiveImage } from '../../images/select.ts'
import { ActiveToolbarUnderline } from '../../ui/buttons/ActiveToolbarUnderline.tsx'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { ToolbarDivider } from '../../ui/buttons/ToolbarDivider.tsx'
import { ZoomIcon } from '../../ui/icons/ZoomIcon.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { MovedNavigator } from '../../viewer/views/moving/MovedNavigator.tsx'
import type { MovableView } from '../../viewer/views/moving/movableView.ts'
import { FacesIcon, ImagesIcon } from './icons.tsx'
import type { SurveyViewType } from './model/surveyLayout.ts'
import { zoomBounds } from './SurveyTile.tsx'

interface SurveyToolbarProps {
  viewType: SurveyViewType
  /**
   * Is also called for the view that is already shown, so the receiver has to ignore that case.
   */
  onViewType: (viewType: SurveyViewType) => void
  isFitted: boolean
  /**
   * Receives the wanted state and not a request to toggle, so a second click on the same button
   * changes nothing.
   */
  onFit: (isFitted: boolean) => void
  view: MovableView
  /** The space for each photograph. */
  room: Size
}

export function SurveyToolbar({ viewType, onViewType, isFitted, onFit, view, room }: SurveyToolbarProps) {
  const { t } = useTranslation()
  const image = useSelector(selectActiveImage)
  // The navigator makes sense only for photographs that can be moved, which excludes faces and
  // fitted ones.
  const isZoomed = viewType === 'images' && !isFitted
  return (
    <div className="absolute left-3 flex items-center gap-2">
      <Choice
        label={t('survey.toolbarButtons.imageCompare')}
        shortcut="survey-mode"
        isActive={viewType === 'images'}
        onClick={() => onViewType('images')}
      >
        <ImagesIcon />
      </Choice>
      <Choice
        label={t('survey.toolbarButtons.faceCompare')}
        shortcut="survey-mode-with-faces"
        isActive={viewType === 'faces'}
        onClick={() => onViewType('faces')}
      >
        <FacesIcon />
      </Choice>
      {viewType === 'images' && (
        <>
          <ToolbarDivider />
          <Choice label={t('survey.toolbarButtons.fitImageToWindow')} isActive={isFitted} onClick={() => onFit(true)}>
            {t('survey.toolbarButtons.fit')}
          </Choice>
          <Choice
            label={t('survey.toolbarButtons.zoomMode')}
            shortcut="toggle-zoom-mode"
            isActive={!isFitted}
            onClick={() => onFit(false)}
          >
            <ZoomIcon active={!isFitted} />
          </Choice>
        </>
      )}
      {isZoomed && image && (
        <div className="absolute top-[44px] left-[150px] w-[183px]">
          <MovedNavigator image={image} view={view} room={room} bounds={zoomBounds} />
        </div>
      )}
    </div>
  )
}

interface ChoiceProps {
  label: string
  /**
   * Only displayed in the tooltip. The key itself is handled by the modal, not by this button.
   */
  shortcut?: string
  isActive: boolean
  onClick: () => void
  children: ReactNode
}
/**
 * The label serves as the name of the button and as its tooltip. The underline is added inside the
 * button for the active choice.
 */
const Choice = ({ label, shortcut, isActive, onClick, children }: ChoiceProps) => (
  <ToolbarButton
    isActive={isActive}
    label={label}
    tooltipText={label}
    tooltipShortcut={shortcut}
    orientation="right"
    onClick={onClick}
  >
    {children}
    {isActive && <ActiveToolbarUnderline />}
  </ToolbarButton>
)
