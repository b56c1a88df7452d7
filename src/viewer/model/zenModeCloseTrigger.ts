import type { ModalCloseReason } from '../../ui/modal/requests.ts'

export type ZenModeCloseReason = 'auto' | 'backdrop_click' | 'close_button'

/** Returns why full screen was closed: for its own reason, else for that of its dialog, else by a shortcut. */
export function zenModeCloseTrigger(own: ZenModeCloseReason | null, host: ModalCloseReason | null) {
  if (own) return own
  if (host === 'overlay_click') return 'backdrop_click'
  return host ?? 'shortcut'
}
