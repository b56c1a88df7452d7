import { memo } from 'react'
import type { HighlightSets } from '../../../assessments/model/highlights.ts'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
import type { Asset } from '../../../images/model/image.ts'
import { Thumbnail } from '../../../pictures/views/Thumbnail.tsx'
import { cn } from '../../../ui/cn.ts'
import { AspectRatioBox } from '../../../ui/pictures/AspectRatioBox.tsx'
import { FilenameLabel } from '../../../ui/pictures/FilenameLabel.tsx'
import { StackButton } from '../../stacks/StackButton.tsx'
import { SceneRankIndicator } from '../../verdicts/views/SceneRankIndicator.tsx'
import { type FilmstripLook, filmstripThumbnailSizes } from '../model/filmstrip.ts'
import { useThumbnailPointer } from '../useThumbnailPointer.ts'
import { ThumbnailRating, ThumbnailTags } from './ThumbnailDecisions.tsx'

interface Props {
  image: Asset
  index: number
  count: number
  look: FilmstripLook
  size: { width: number; height: number }
  highlights: HighlightSets
  isActive: boolean
  isSelected: boolean
  isInActiveScene: boolean
  /** From the start of the strip. */
  offset: number
}

export const FilmstripItem = memo(function FilmstripItem(props: Props) {
  const { image, index, count, look, size, highlights, isActive, isSelected, isInActiveScene, offset } = props
  const { onBottom, thumbnailSize = 'medium', assessmentDisplayMode, showFilenames, showRatings } = look
  const { width } = filmstripThumbnailSizes[thumbnailSize]
  const { isPointedAt, pointer } = useThumbnailPointer(image.id)
  const decisions = { image, isActive, isSelected, isPointedAt, side: onBottom ? 'above' : 'right' } as const
  return (
    <div
      role="option"
      aria-selected={isSelected}
      aria-current={isActive}
      aria-label={image.filename}
      aria-posinset={index + 1}
      aria-setsize={count}
      tabIndex={-1}
      {...pointer}
      style={{ ...size, [onBottom ? 'left' : 'top']: offset }}
      className={cn(
        // a click leaves the focus here, while the keys go on to other photographs: only the active one shows it
        'group absolute flex border border-cinderBlock outline-0 outline-pukeko dark:border-satansHeart',
        onBottom ? 'top-0 flex-col-reverse' : 'left-0',
        isActive && 'bg-stealthBomber text-arcticFox dark:bg-arcticFox dark:text-stealthBomber',
        isActive && 'group-focus-visible/strip:outline-2 group-focus-visible/strip:-outline-offset-2',
        !isActive &&
          (isSelected
            ? 'bg-gumboot text-robotFriend hover:bg-stealthBomber'
            : 'bg-ballBearing text-gumboot hover:bg-cinderBlock dark:bg-tui dark:text-arcticFox dark:hover:bg-kahuHover'),
      )}
    >
      {assessmentDisplayMode !== 'hidden' && (
        <SceneRankIndicator
          image={image}
          highlights={highlights}
          onBottom={onBottom}
          isActive={isActive}
          isFilled={assessmentDisplayMode === 'full' && isInActiveScene}
        />
      )}
      <div className="flex min-h-0 grow flex-col px-[6px] pt-[6px]">
        <AspectRatioBox explicitWidth={width}>
          <Thumbnail image={image} />
          <StackButton image={image} trigger="filmstrip" className="absolute top-1 right-1" />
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
        </AspectRatioBox>
        <div className="flex min-h-0 grow flex-col items-center justify-center" style={{ width }}>
          {showFilenames && (
            <FilenameLabel filename={splitFilenameForDisplay(image.filename)} className="text-10 leading-[14px]" />
          )}
          {showRatings && (
            <span className="flex items-center gap-1">
              <ThumbnailRating {...decisions} />
              <ThumbnailTags {...decisions} />
            </span>
          )}
        </div>
      </div>
    </div>
  )
})
