/*
 * Draws the picture area at the top of a tile, in one of three states: a placeholder, a shimmer
 * while the cover is being made, or the cover itself. The hook requests the cover from a shared
 * loader and cancels the request when the item changes or the tile goes away.
 */
import { Folder, ImageOff, Images } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { cn } from '../../../../ui/cn.ts'
import { CanvasThumbnail } from '../../../../ui/pictures/CanvasThumbnail.tsx'
import { type CatalogItemRef, catalogCoverLoader } from '../../../covers/catalogCovers.ts'
import type { BuilderCatalogItem } from '../../../model/selections.ts'

interface CatalogItemCoverProps {
  item: BuilderCatalogItem
  hasAvailableImages: boolean
  /** Shown on top of the pictures. */
  overlayMatter: ReactNode
}

/** Shows a few photographs of the folder or collection. */
export function CatalogItemCover({ item, hasAvailableImages, overlayMatter }: CatalogItemCoverProps) {
  const { catalogPath, id, name } = item
  // An item without a name is a folder and one with a name is a collection, which decides how the
  // loader reads the id.
  const cover = useCover(catalogPath, id, name === undefined ? 'folderId' : 'collectionId', hasAvailableImages)
  // Tests for null exactly: undefined means still loading and must reach the shimmer below.
  if (!hasAvailableImages || cover === null)
    return (
      <Placeholder Icon={hasAvailableImages ? ImageOff : name === undefined ? Folder : Images}>
        {hasAvailableImages && overlayMatter}
      </Placeholder>
    )
  return (
    <div
      className={cn('relative h-[168px] shrink-0 overflow-hidden', !cover && 'shimmer [animation-delay:500ms]')}
      data-private=""
    >
      {cover && <CanvasThumbnail image={cover} imageFit="fill" />}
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

/** Returns undefined while the cover is being made, and null without one. Ignores the cover of a removed tile. */
function useCover(catalogPath: string, id: string | number, kind: 'folderId' | 'collectionId', isWanted: boolean) {
  const [cover, setCover] = useState<ImageBitmap | null>()
  useEffect(() => {
    if (!isWanted) return
    // This very object is the handle for cancelling below, where it is compared by identity. An
    // equal copy would not match.
    const item = { catalogPath, [kind]: id } as CatalogItemRef
    // Covers the case where the promise still settles after the cleanup, so that a late cover
    // can't replace that of the next item.
    let isGone = false
    void catalogCoverLoader.request(item).then(made => isGone || setCover(made))
    return () => {
      isGone = true
      catalogCoverLoader.cancel(key => key === item)
      // Clears the old cover, so a tile that changes its item shimmers instead of showing the
      // wrong photographs.
      setCover(undefined)
    }
  }, [catalogPath, id, kind, isWanted])
  return cover
}
