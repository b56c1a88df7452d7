import { memo } from 'react'
import { cn } from '../../ui/cn.ts'
import type { Asset } from '../../viewer/model/image.ts'
import { Stars } from '../../viewer/views/Stars.tsx'
import { Thumbnail } from '../../viewer/views/Thumbnail.tsx'
import { filmstripThumbnailSizes } from '../model/filmstrip.ts'

interface Props {
  image: Asset
  index: number
  count: number
  isActive: boolean
  top: number
  onChoose: (image: Asset) => void
}

export const FilmstripItem = memo(function FilmstripItem({ image, index, count, isActive, top, onChoose }: Props) {
  return (
    <div
      role="option"
      aria-selected={isActive}
      aria-label={image.filename}
      tabIndex={-1}
      onPointerDown={() => onChoose(image)}
      style={{ top }}
      className={cn(
        'group absolute inset-x-0 border border-cinderBlock px-[6px] pt-[6px] dark:border-satansHeart',
        isActive
          ? 'bg-stealthBomber text-arcticFox dark:bg-arcticFox dark:text-stealthBomber'
          : 'bg-ballBearing text-gumboot hover:bg-cinderBlock dark:bg-tui dark:text-arcticFox dark:hover:bg-kahuHover',
      )}
    >
      <div className="relative" style={filmstripThumbnailSizes.medium}>
        <Thumbnail image={image} />
        <span
          className={cn(
            'absolute top-0 left-0 rounded-3 px-1 text-10 tabular-nums',
            isActive
              ? 'bg-stealthBomber text-arcticFox'
              : 'bg-cinderBlock text-gumboot opacity-0 group-hover:opacity-100',
          )}
        >
          <b className="font-semibold">{index + 1}</b> / {count}
        </span>
      </div>
      <div className="flex h-[20px] items-center justify-center">
        <Stars image={image} isActive={isActive} />
      </div>
    </div>
  )
})
