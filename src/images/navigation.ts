export type NavigationType =
  'adhoc' | 'auto_advance' | 'next_prev' | 'in_scene' | 'in_selection' | 'between_scenes' | 'view_change'

/** How the active image last changed: read by loaders and scrolling views, which no change of it need redraw. */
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

/** Written by the image grid whenever it is laid out, for moves by row; 0 until then. */
export const gridColumnCount = { current: 0 }
