/** The id that stands for all catalogs together. */
export const TOTALS_EXPLAINER_ID = 'totals'

/** The id of the catalog being explained, if any, and the position on the page. */
export interface ExplainerState {
  id: string | null
  left?: number
  top?: number
  bottom?: number
}
export interface Explainer {
  state: ExplainerState
  show(state: ExplainerState): void
  hide(): void
}

const MARGIN = 4
/** With less room below, the explanation sits at the bottom edge. */
const LEAST_ROOM = 160

export function explainerPosition({ left = MARGIN, top, bottom }: ExplainerState, listBottom: number) {
  if (bottom !== undefined) return { left, bottom }
  return top && listBottom - top >= LEAST_ROOM ? { left, top } : { left, bottom: MARGIN }
}
