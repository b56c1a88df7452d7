/**
 * Whether someone goes from control to control with the keyboard. The space bar then presses controls; after a click it
 * has other uses.
 */
let isTabbing = false
globalThis.addEventListener?.('keydown', ({ key }) => {
  if (key === 'Tab') isTabbing = true
})
globalThis.addEventListener?.('pointerdown', () => {
  isTabbing = false
})

export const isPressingControl = ({ key, target }: KeyboardEvent): boolean =>
  isTabbing && key === ' ' && target instanceof Element && !!target.closest('button, a, [role=checkbox], [role=slider]')
