/*
 * Draws one segment per indicator, its width a percentage of the bar, or a single gradient when
 * the scheme has no indicators; colours serve as React keys, so they must differ.
 */
import { type AssessmentColorScheme, assessmentGradient } from '../model/colorSchemes.ts'

/** Shows the colours of a scheme, from bad to good. */
export function AssessmentColorBar({ indicators, name }: Pick<AssessmentColorScheme, 'indicators'> & { name: string }) {
  return (
    <span
      role="img"
      aria-label={name}
      className="flex h-4 w-full"
      style={indicators.length ? undefined : { backgroundImage: assessmentGradient }}
    >
      {indicators.map(({ color, width }) => (
        <span key={color} style={{ backgroundColor: color, width: `${width}%` }} />
      ))}
    </span>
  )
}
