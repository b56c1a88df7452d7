import { useDispatch, useSelector } from 'react-redux'
import { PreferenceSection } from '../../commands/views/preferences/sections.tsx'
import { selectFilenameFormula } from '../../preferences/select.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { FormulaEditor } from './FormulaEditor.tsx'

/** The names that files get where nothing else is chosen. */
export function FilenamePreferences() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  return (
    <PreferenceSection title={t('preferences.generalPreferences.rename.title')}>
      <p className="text-12">{t('preferences.generalPreferences.rename.description')}</p>
      <FormulaEditor
        formula={useSelector(selectFilenameFormula)}
        onChange={formula => dispatch(preferencesActions.setFilenameFormula(formula))}
      />
    </PreferenceSection>
  )
}
