import { useEffect, useState } from 'react'
import { packs, pictures } from '../../platform/engine/contract.ts'
import { quorrinPreviewUrl } from '../clients/engine/address.ts'
import { fetchThumbnailPack } from '../clients/engine/thumbnailPack.ts'
import { createKeyedRequestQueue } from '../core/keyedRequestQueue.ts'
import type { Profile } from './profiles.ts'

/** A preset's pictures change with its model. */
type PresetVersion = Pick<Profile, 'id' | 'modelId'>

/** When several views show a preset, only one request is made. If it finds nothing, the next view asks again. */
const createPictureLoader = (pathOf: (styleId: string) => string) =>
  createKeyedRequestQueue(
    async ({ id }: PresetVersion) => {
      const found = await fetchThumbnailPack(pathOf(id))
      return found.length ? found : null
    },
    { atOnce: 8, remembered: 100 },
  )
const styleCoverLoader = createPictureLoader(packs.styleCover)
const stylePreviewLoader = createPictureLoader(packs.stylePreview)

/** Returns the pictures before and after the preset, or only the one after it. */
export const useCoverUrls = (profile: PresetVersion, isWanted = true) =>
  usePictureUrls(styleCoverLoader, profile, isWanted)
/** Returns pairs of pictures, before and after the preset. */
export const usePreviewUrls = (profile: PresetVersion) => usePictureUrls(stylePreviewLoader, profile, true)

/** Returns undefined while the pictures load, and an empty list when there are none or the engine does not answer. */
function usePictureUrls(
  loader: typeof styleCoverLoader,
  { id, modelId }: PresetVersion,
  isWanted: boolean,
): readonly string[] | undefined {
  const [urls, setUrls] = useState<readonly string[]>()
  useEffect(() => {
    if (!isWanted) return
    let isShown = true
    let made: string[] = []
    void loader.request({ id, modelId }).then(found => {
      if (!isShown) return
      made = (found ?? []).map(picture => URL.createObjectURL(picture))
      setUrls(made)
    })
    return () => {
      isShown = false
      setUrls(undefined)
      for (const url of made) URL.revokeObjectURL(url)
    }
  }, [loader, id, modelId, isWanted])
  return urls
}

export const authorPictureUrl = (styleId: string): string => quorrinPreviewUrl + pictures.styleAuthor(styleId)
