import { useSelector } from 'react-redux'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import { gridThumbnailWidths } from '../../preferences/model/preferences.ts'
import { selectGridThumbnailWidth } from '../../preferences/select.ts'
import { StepSlider } from '../../ui/forms/StepSlider.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/** How wide the photographs of the grid are. */
export function ThumbnailWidthSlider() {
  const { t } = useTranslation()
  const { setGridViewThumbnailWidth } = usePreferenceActions()
  return (
    <StepSlider
      value={useSelector(selectGridThumbnailWidth)}
      allowedValues={gridThumbnailWidths}
      label={t('preferences.interfacePreferences.loupeViewThumbnails.thumbnailSize.title')}
      onChange={setGridViewThumbnailWidth}
    />
  )
}
