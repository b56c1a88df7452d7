/*
 * Connects a stepped slider to the preference for the thumbnail width in the grid. The value comes
 * from the store, the slider is limited to the widths the preferences model lists, and a change
 * goes straight to the preference action, so no copy is kept here.
 */
import { useSelector } from 'react-redux'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import { gridThumbnailWidths } from '../../preferences/model/preferences.ts'
import { selectGridThumbnailWidth } from '../../preferences/select.ts'
import { StepSlider } from '../../ui/forms/StepSlider.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/** Changes the width of the photographs in the grid. */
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
