export type NavigationType =
  'adhoc' | 'auto_advance' | 'next_prev' | 'in_scene' | 'in_selection' | 'between_scenes' | 'view_change'

/**
 * How the active image last changed. It is not in the store, because loaders and scrolling views read it without being
 * redrawn when it changes.
 */
const context: { trigger: string; navigationType: NavigationType; changedAt: number } = {
  trigger: 'adhoc',
  navigationType: 'adhoc',
  changedAt: 0,
}

export const currentNavigationContext = (): Readonly<typeof context> => context
export const lastNavigationType = () => context.navigationType
export const lastNavigationTrigger = () => context.trigger

export function noteNavigation({ trigger, navigationType }: { trigger: string; navigationType: NavigationType }): void {
  context.trigger = trigger
  context.navigationType = navigationType
  context.changedAt = Date.now()
}

/**
 * The number of columns in the image grid, for moves by row. The grid sets it whenever it is laid out; it is 0 until
 * then.
 */
export const gridColumnCount = { current: 0 }
