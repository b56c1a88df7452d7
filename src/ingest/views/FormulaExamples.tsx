/*
 * Previews a naming formula with example names made from the given photographs and the name of the
 * active project. It renders nothing without a project or photographs.
 */
import { useSelector } from 'react-redux'
import type { FilenameFormulaBlock } from '../../preferences/model/preferences.ts'
import { selectActiveProject } from '../../projects/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { exampleNames } from '../model/formula.ts'

interface FormulaExamplesProps {
  formula: readonly FilenameFormulaBlock[]
  images: Parameters<typeof exampleNames>[0]
}

/** What a formula makes of the first two photographs and the last; nothing while no shoot is open. */
export function FormulaExamples({ formula, images }: FormulaExamplesProps) {
  const { t } = useTranslation()
  const project = useSelector(selectActiveProject)
  if (!project || !images.length) return null
  const names = exampleNames(images, formula, project.name)
  // With three photographs, all three names appear and no dots. With ten, the dots stand for those
  // left out before the last. With two names, the last is already shown and is not repeated.
  return (
    <div data-private="" className="text-12">
      <p className="font-bold">{t('filenameFormula.examples')}</p>
      <p className="whitespace-pre">{names.slice(0, 2).join('\n')}</p>
      {images.length > 3 && <p>⋯</p>}
      {names.length > 2 && <p className="whitespace-pre">{names.at(-1)}</p>}
    </div>
  )
}
