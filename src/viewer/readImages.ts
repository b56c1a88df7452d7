import type { AssetsDocument } from '../../platform/engine/contract.ts'
import { selectRankNewImages } from '../assessments/select/ranking.ts'
import { readAssets } from '../clients/engine/assets.ts'
import { appStore } from '../core/store.ts'
import { fetchImagesRequest, imagesFetched, imagesFetchFailed } from '../images/images.ts'
import { withoutRemoved } from '../images/removedImages.ts'
import { unsavedEdits } from '../images/unsaved.ts'

/** The latest reading of each project. */
const lastReadings = new Map<string, Promise<boolean>>()

/**
 * Reads the images of a project again. Ratings that are given meanwhile stay. If several readings overlap, only the
 * latest counts, since it knows more than the others. `heard` gets the engine's unchanged answer.
 */
export function readImages(projectId: string, heard?: (answer: AssetsDocument) => void): Promise<boolean> {
  const askedAt = performance.now()
  appStore.dispatch(fetchImagesRequest({ projectId, showLoadingSpinner: true }))
  const reading: Promise<boolean> = readAssets(projectId).then(({ data, error }) => {
    if (data) heard?.(data)
    const last = lastReadings.get(projectId)
    if (last && reading !== last) return last
    if (error) appStore.dispatch(imagesFetchFailed({ projectId, error }))
    else {
      const keep = (imageId: string, found: object) => unsavedEdits.keep(imageId, found, askedAt)
      const images = { ...data, data: withoutRemoved(data.data, askedAt) }
      appStore.dispatch(imagesFetched({ projectId, images, keep, rank: selectRankNewImages(appStore.getState()) }))
    }
    return !error
  })
  lastReadings.set(projectId, reading)
  return reading
}
