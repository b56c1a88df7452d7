import { type ColorLabel, colorLabels } from '../../images/model/image.ts'

/** The key that sets each label, and the theme colour that shows it. */
const labels: Record<ColorLabel, { key: string; themeColour: string }> = {
  Red: { key: '6', themeColour: 'voltorb' },
  Yellow: { key: '7', themeColour: 'abra' },
  Green: { key: '8', themeColour: 'metapod' },
  Blue: { key: '9', themeColour: 'gyarados' },
  Purple: { key: 'p', themeColour: 'rattata' },
}

export const colorLabelThemeColours = Object.fromEntries(
  colorLabels.map(label => [label, labels[label].themeColour]),
) as Record<ColorLabel, string>

/** Sorts labels in the order of `colorLabels`. Null, for images without a label, comes last. */
export function sortColorLabels(given: readonly (ColorLabel | null)[]): (ColorLabel | null)[] {
  const order = (label: ColorLabel | null) => (label === null ? colorLabels.length : colorLabels.indexOf(label))
  return given.toSorted((a, b) => order(a) - order(b))
}
