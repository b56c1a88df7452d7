import type { ModalCloseReason } from '../../ui/modal/requests.ts'

export type ZenModeCloseReason = 'auto' | 'backdrop_click' | 'close_button'

/** Why the full screen was left: its own reason comes first, then that of the dialog around it; else a command did it. */
export function zenModeCloseTrigger(own: ZenModeCloseReason | null, host: ModalCloseReason | null) {
  if (own) return own
  if (host === 'overlay_click') return 'backdrop_click'
  return host ?? 'shortcut'
}
