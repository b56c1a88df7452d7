import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import { toast } from '../../../ui/toasts/toast.ts'
import { selectLoadedAsset } from '../../select.ts'

/** Most pictures are ready sooner, and a toast that flashes up at each step would only disturb. */
const PATIENCE_MS = 600
const id = 'high-res-preview-toast'

/** Shows a toast while a sharper picture of the photograph is on its way. */
export function useHighResPreviewToast(): void {
  const awaited = useSelector(selectLoadedAsset)
  const imageId = awaited?.awaitsBetter ? awaited.imageId : undefined
  useEffect(() => {
    if (!imageId) return
    const timer = setTimeout(
      () => toast.info({ messageId: 'toast.zoom.generatingHighResPreview' }, { id, persistent: true, spinner: true }),
      PATIENCE_MS,
    )
    return () => {
      clearTimeout(timer)
      toast.clearToast(id)
    }
  }, [imageId])
}
