export interface PreviewPair {
  before: string
  /** Missing for the last picture of an odd number. */
  after?: string
}
type Ratio = 'landscape' | 'portrait'
export type MeasuredPair = PreviewPair & { ratio: Ratio }

export const pairsOf = (urls: readonly string[]): PreviewPair[] =>
  urls.flatMap((before, at) => (at % 2 ? [] : [{ before, after: urls[at + 1] }]))

/** Arranges pairs in rows of two and one by turns. */
export function previewRows<Pair>(pairs: readonly Pair[]): Pair[][] {
  const rows: Pair[][] = []
  for (let at = 0; at < pairs.length; at += rows.at(-1)!.length)
    rows.push(pairs.slice(at, at + (rows.at(-1)?.length === 2 ? 1 : 2)))
  return rows
}

const HEIGHTS = { portrait: 1.677, landscape: 0.667, twoPortraits: 0.75, twoLandscapes: 0.3333, both: 0.46 }
const LANDSCAPE_BESIDE_PORTRAIT = 0.69

/** Returns the height of a row and the widths of its pairs, all relative to the row's width. */
export function rowLayout(ratios: readonly Ratio[]): { height: number; widths: number[] } {
  const [first, second] = ratios
  if (!second) return { height: HEIGHTS[first!], widths: [1] }
  if (first === second)
    return { height: HEIGHTS[first === 'portrait' ? 'twoPortraits' : 'twoLandscapes'], widths: [0.5, 0.5] }
  const widthOf = (ratio: Ratio) => (ratio === 'landscape' ? LANDSCAPE_BESIDE_PORTRAIT : 1 - LANDSCAPE_BESIDE_PORTRAIT)
  return { height: HEIGHTS.both, widths: ratios.map(widthOf) }
}
