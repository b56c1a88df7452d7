import { Folder, ImageOff, Images } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { cn } from '../../../../ui/cn.ts'
import { type CatalogItemRef, catalogThumbnailPackLoader } from '../../../catalogCovers.ts'
import type { BuilderCatalogItem } from '../../../model/selections.ts'

interface CatalogItemCoverProps {
  item: BuilderCatalogItem
  hasAvailableImages: boolean
  /** Lies over the pictures. */
  overlayMatter: ReactNode
}

/** A few of its photographs. */
export function CatalogItemCover({ item, hasAvailableImages, overlayMatter }: CatalogItemCoverProps) {
  const { catalogPath, id, name } = item
  const urls = useCover(catalogPath, id, name === undefined ? 'folderId' : 'collectionId', hasAvailableImages)
  if (!hasAvailableImages || urls?.length === 0)
    return (
      <Placeholder Icon={hasAvailableImages ? ImageOff : name === undefined ? Folder : Images}>
        {hasAvailableImages && overlayMatter}
      </Placeholder>
    )
  return (
    <div
      className={cn(
        'relative grid h-[168px] shrink-0 gap-px overflow-hidden',
        urls?.length === 6 && 'grid-cols-3 grid-rows-2',
        !urls && 'shimmer',
      )}
    >
      {(urls?.length === 1 || urls?.length === 6) &&
        urls.map(url => (
          <img
            key={url}
            src={url}
            alt=""
            decoding="async"
            draggable={false}
            data-private=""
            className="size-full min-h-0 min-w-0 object-cover object-[center_40%]"
          />
        ))}
      {overlayMatter}
    </div>
  )
}

const Placeholder = ({ Icon, children }: { Icon: typeof Folder; children?: ReactNode }) => (
  <div className="relative flex h-[168px] shrink-0 items-center justify-center bg-[repeating-linear-gradient(135deg,transparent_0_8px,rgb(128_128_128/6%)_8px_16px)] bg-ballBearing text-robotFriend dark:bg-white/5 dark:text-tyranus">
    <Icon size={40} strokeWidth={1} aria-hidden />
    {children}
  </div>
)

/** Undefined while it loads, empty when there is none. Pictures of a tile that is gone are not waited for. */
function useCover(catalogPath: string, id: string | number, kind: 'folderId' | 'collectionId', isWanted: boolean) {
  const [urls, setUrls] = useState<readonly string[]>()
  useEffect(() => {
    if (!isWanted) return
    const item = { catalogPath, [kind]: id } as CatalogItemRef
    let isGone = false
    let made: string[] = []
    catalogThumbnailPackLoader.request(item).then(pictures => {
      if (isGone) return
      made = (pictures ?? []).map(picture => URL.createObjectURL(picture))
      setUrls(made)
    })
    return () => {
      isGone = true
      catalogThumbnailPackLoader.cancel(key => key === item)
      for (const url of made) URL.revokeObjectURL(url)
      setUrls(undefined)
    }
  }, [catalogPath, id, kind, isWanted])
  return urls
}
