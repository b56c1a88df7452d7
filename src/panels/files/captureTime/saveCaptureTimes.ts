import { request } from '../../../clients/engine/request.ts'
import type { Asset } from '../../../images/model/image.ts'
import { writeDate } from '../../../ui/locales/dates.ts'
import { type Offsets, shifted } from '../model/captureTimes.ts'

/**
 * Saves the times in a single request. If only half of them were saved and then sent again, that half would be changed
 * twice.
 */
export async function saveCaptureTimes(
  project: string,
  images: readonly Asset[],
  offsets: Offsets,
): Promise<{ isSaved: boolean; failedCount: number }> {
  const data = images.map(({ id, captureTimestamp }) => ({
    type: 'metadata' as const,
    id,
    attributes: { capture_time: written(shifted(captureTimestamp!, offsets)) },
  }))
  const answer = await request('bulkUpdateMetadata', { params: { project }, body: { data } }, { timeout: 120_000 })
  return { isSaved: !answer.error, failedCount: answer.data?.meta?.errors?.length ?? 0 }
}

/** Formats a time with its hundredths of a second, which distinguish the photographs of a burst. */
function written(time: number): string {
  const hundredths = Math.floor((((time % 1000) + 1000) % 1000) / 10)
  return `${writeDate(time, 'captureDatetime')}.${String(hundredths).padStart(2, '0')}+00:00`
}
