/*
 * Connects the formula editor to the stored preference. Each change is dispatched at once, without
 * a separate step for saving, and the new formula returns through the selector to both the editor
 * and the examples.
 */
import { useDispatch, useSelector } from 'react-redux'
import { PreferenceSection } from '../../commands/views/preferences/sections.tsx'
import { selectVisibleImages } from '../../filters/select.ts'
import { selectFilenameFormula } from '../../preferences/select.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { FilenameFormulaEditor } from './formula/FilenameFormulaEditor.tsx'
import { FilenameFormulaExamples } from './formula/FilenameFormulaExamples.tsx'

/** The preferences for default file names. */
export function FilenamePreferences() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const formula = useSelector(selectFilenameFormula)
  // The selector inside the markup below is a hook too. It has to stay outside of conditions, so
  // that the hooks run in the same order on each render.
  return (
    <PreferenceSection title={t('preferences.generalPreferences.rename.title')}>
      <p className="text-12">{t('preferences.generalPreferences.rename.description')}</p>
      <FilenameFormulaEditor
        formula={formula}
        onChange={changed => dispatch(preferencesActions.setFilenameFormula(changed))}
      />
      <FilenameFormulaExamples formula={formula} images={useSelector(selectVisibleImages)} />
    </PreferenceSection>
  )
}
