import { type ColorLabel, colorLabels } from '../../images/model/image.ts'

/** The key that gives each label, and the colour of the theme that shows it. */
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

/** In the order of the labels, images without one last. */
export function sortColorLabels(given: readonly (ColorLabel | null)[]): (ColorLabel | null)[] {
  const order = (label: ColorLabel | null) => (label === null ? colorLabels.length : colorLabels.indexOf(label))
  return given.toSorted((a, b) => order(a) - order(b))
}
