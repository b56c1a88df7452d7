import { useEffect } from 'react'
import { shippingFilePath } from '../../../core/fileNames.ts'
import type { ShipForm } from './useShipForm.ts'

/** So long the choice stays as it is. */
const SETTLES_MS = 500

/** Thousands of files take seconds to be ready for a drag: they are made so while the form is filled in. */
export function useFilesToDrag({ data, values }: ShipForm): void {
  const { images, isDragged } = data
  const isWanted = isDragged && values.program.toggledOn && !values.copyMove.toggledOn // copies lie elsewhere
  useEffect(() => {
    if (!isWanted) return
    const settled = setTimeout(() => {
      const paths = Array.from(images, image => shippingFilePath(image) ?? [])
      tessaryApi.messages.send('drag-expected', paths.flat())
    }, SETTLES_MS)
    return () => clearTimeout(settled)
  }, [images, isWanted])
}
