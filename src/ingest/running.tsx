import type { MissingSpace } from '../../platform/engine/contract.ts'
import { appStore } from '../core/store.ts'
import type { IngestPayload } from '../projects/model/creation.ts'
import { tabManager } from '../projects/tabManager.ts'
import { showModalWhenIdle } from '../ui/modal/automaticDialogs.ts'
import { toast } from '../ui/toasts/toast.ts'
import { countImages } from './model/payload.ts'
import { NEW_PROJECT_TAB_ID } from './remembered.ts'
import type { IngestOptions } from './requests.ts'
import { type IngestStart, startIngest } from './starting.ts'
import { insufficientSpaceNotice } from './views/InsufficientSpaceDetails.tsx'

/**
 * Starts copying what was chosen on the page, and shows the progress in its tab. If that fails, the photographer is
 * told why.
 */
export async function runIngest(payload: IngestPayload, options: IngestOptions): Promise<IngestStart> {
  if (!countImages(payload)) return { type: 'failed' }
  const { projectId } = options
  const started = await startIngest({
    ...options,
    payload,
    onStart(id) {
      const next = { type: 'entity', entityType: 'projectWithIngestions', entityId: id } as const
      const trigger = projectId ? 'ingest_builder_cta_clicked_during_ingest_more' : 'ingest_builder_cta_clicked'
      if (projectId) tabManager.replaceByEntity('project', projectId, next, { trigger })
      else tabManager.replaceByEntity('draft-project', NEW_PROJECT_TAB_ID, next, { trigger })
    },
  })
  if (started.type === 'alreadyRunning') toast.error({ messageId: 'ingest.alreadyRunning' })
  else if (started.type === 'failed') toast.error({ messageId: 'ingest.toast.failedToRun' })
  else if (started.type === 'noRoom') showNoRoom(started.space)
  return started
}

/** Says that there is not enough space, as soon as no other dialog is open. */
export const showNoRoom = (space: MissingSpace): void =>
  showModalWhenIdle(appStore, { take: () => ({ type: 'confirmation', options: insufficientSpaceNotice(space) }) })
