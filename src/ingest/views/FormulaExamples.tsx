import { useSelector } from 'react-redux'
import { lastSegment } from '../../core/fileNames.ts'
import type { FilenameFormulaBlock } from '../../preferences/model/preferences.ts'
import { selectActiveProject } from '../../projects/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { type NamedImage, newPaths } from '../model/formula.ts'

interface FormulaExamplesProps {
  formula: readonly FilenameFormulaBlock[]
  images: readonly NamedImage[]
}

/** What a formula makes of the first two photographs and the last. */
export function FormulaExamples({ formula, images }: FormulaExamplesProps) {
  const { t } = useTranslation()
  const projectName = useSelector(selectActiveProject)?.name ?? ''
  if (!images.length) return null
  const names = newPaths(images, formula, projectName, []).map(({ path }) => lastSegment(path))
  return (
    <div data-private="" className="text-12">
      <p className="font-bold">{t('filenameFormula.examples')}</p>
      {names.slice(0, 2).map(name => (
        <p key={name} className="whitespace-pre">
          {name}
        </p>
      ))}
      {names.length > 3 && <p>⋯</p>}
      {names.length > 2 && <p className="whitespace-pre">{names.at(-1)}</p>}
    </div>
  )
}
