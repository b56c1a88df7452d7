/*
 * Adds and removes the origins in the ingest state and lists their photographs. An origin is first
 * entered without images, and then either receives its list or is deleted with an error message.
 * The running listings are shared by the whole module, so a removal or the closing page can cancel
 * a listing that another caller began.
 */
import { useMemo } from 'react'
import type { Drive } from '../clients/engine/drives.ts'
import { lastPathSegment } from '../core/fileNames.ts'
import { log } from '../core/log.ts'
import { useUiHost } from '../ui/host.tsx'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import { toast } from '../ui/toasts/toast.ts'
import { listCardImages } from './requests.ts'
import { originDeleted, originListed, originRequested } from './state.ts'
import { useIngest } from './useIngest.tsx'
import { forgetCard } from './workflows.ts'

/** Running listings, keyed by path. They are cancelled when their card or the page is gone. */
const listings = new Map<string, AbortController>()
/**
 * The origins themselves stay in the state without images, which is how they can be recognised and
 * listed again later.
 */
export function stopListings(): void {
  for (const listing of listings.values()) listing.abort()
}

/** Returns functions that add and remove cards and folders. */
export function useOrigins() {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()
  const { dispatch } = useIngest()
  return useMemo(() => {
    function remove(path: string): void {
      // The entry is not deleted here. The cancelled `add` does that once its request has ended.
      listings.get(path)?.abort()
      dispatch(originDeleted(path))
    }

    async function add(path: string, drive?: Drive): Promise<void> {
      dispatch(originRequested({ path, drive }))
      forgetCard(path)
      const listing = new AbortController()
      listings.set(path, listing)
      const { data, error } = await listCardImages(path, listing.signal)
      // The same path may have been added again meanwhile, as when a folder is replaced by itself.
      // Its newer listing must stay in the map, or it could no longer be cancelled.
      if (listings.get(path) === listing) listings.delete(path)
      // A cancelled listing ends silently. Without this check it would show an error and delete an
      // origin that may have been added again.
      if (listing.signal.aborted) return
      if (data) return dispatch(originListed({ path, images: data }))
      log.warn('The photographs of a card could not be listed', error)
      toast.error({ messageId: 'ingest.toast.originFailed', values: { name: lastPathSegment(path) || path } })
      // Takes back the origin requested above, so that it does not stay without images.
      remove(path)
    }

    /** Asks for a folder and adds it. It replaces `former`, if given. */
    async function addFolder(former?: string): Promise<void> {
      const folder = await chooseFolder({ buttonLabel: t('ingest.picker.addFolder'), startIn: former })
      if (!folder) return
      // Removed only after a folder was chosen, so cancelling the picker keeps the former one.
      if (former) remove(former)
      await add(folder)
    }
    return { add, addFolder, remove }
  }, [t, chooseFolder, dispatch])
}
