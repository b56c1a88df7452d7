import { useSelector } from 'react-redux'
import type { FilenameFormulaBlock } from '../../../preferences/model/preferences.ts'
import { selectActiveProject } from '../../../projects/select.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { exampleNames, type NamePart } from '../../model/formula.ts'

interface FormulaExamplesProps {
  formula: readonly FilenameFormulaBlock[]
  images: Parameters<typeof exampleNames>[0]
}

/**
 * Shows the names that a formula creates for the first two photographs and the last one. Without an open shoot, it
 * shows nothing.
 */
export function FilenameFormulaExamples({ formula, images }: FormulaExamplesProps) {
  const { t } = useTranslation()
  const project = useSelector(selectActiveProject)
  if (!project || !images.length) return null
  const names = exampleNames(images, formula, project.name)
  return (
    <div data-private="" className="text-12">
      <p className="font-bold">{t('filenameFormula.examples')}</p>
      {names.slice(0, 2).map((name, at) => (
        <Example key={at === 0 ? 'first' : 'second'} name={name} />
      ))}
      {images.length > 3 && <p>⋯</p>}
      {names.length > 2 && <Example name={names.at(-1)!} />}
    </div>
  )
}

/** Shows each part of a name in the colour of its block. */
function Example({ name }: { name: readonly NamePart[] }) {
  return (
    <p className="whitespace-pre">
      {name.map(({ key, type, text }) => (
        <span key={key} className={colours[type]}>
          {text}
        </span>
      ))}
    </p>
  )
}

const date = 'text-gengar dark:text-piwakawaka'
const colours: Record<string, string> = {
  YYYY: date,
  YY: date,
  MM: date,
  DD: date,
  captureTime: 'text-ekans',
  seqFrom: 'text-charizard',
  projectName: 'text-slowpoke',
  cameraSerial: 'text-charizard',
  originalFilename: 'text-mewtwo',
  arbitraryText: 'text-pikachu',
}
