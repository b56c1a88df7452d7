import type { AnalyticsEvent } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'

/** Says how fast the engine made a preview. */

export const imagePreviewGeneratedEvent = (
  state: RootState,
  durationMs: number | undefined,
  imageId: string,
  isShown: boolean,
): AnalyticsEvent => ({
  topic: 'image_preview_generated',
  data: {
    duration_ms: durationMs,
    currently_displayed: isShown,
    ...selectAnalyticsProjectContext(state),
    image_id: imageId,
  },
})
