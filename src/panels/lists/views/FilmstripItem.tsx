/*
 * Draws one thumbnail of the strip with its scene indicator, number, file name and rating, as far
 * as the preferences ask for them. The parent supplies the offset and the facts about the scene
 * and the selection, and the item turns these into its size and its border colours. Neighbours in
 * a scene share one line, so an item needs to know about the next photograph as well as about
 * itself. It is memoized and most of its props are plain values, which lets unchanged items skip a
 * render when the active photograph moves.
 */
import { memo } from 'react'
import type { HighlightSets } from '../../../assessments/model/highlights.ts'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
import type { Asset } from '../../../images/model/image.ts'
import { StyledThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { cn } from '../../../ui/cn.ts'
import { AspectRatioBox } from '../../../ui/pictures/AspectRatioBox.tsx'
import { FilenameLabel } from '../../../ui/pictures/FilenameLabel.tsx'
import { SceneRankIndicator } from '../../verdicts/views/SceneRankIndicator.tsx'
import { type FilmstripLook, filmstripThumbnailSizes } from '../model/filmstrip.ts'
import { optionProps } from '../optionProps.ts'
import { useThumbnailPointer } from '../useThumbnailPointer.ts'
import { ImageCountBadge } from './ImageCountBadge.tsx'
import { ThumbnailRating, ThumbnailTags } from './ThumbnailDecisions.tsx'

interface FilmstripItemProps {
  image: Asset
  index: number
  /** The number among all photographs, including hidden members of stacks. */
  number: number
  /** Larger than `number` for a stack. */
  lastNumber: number
  count: number
  look: FilmstripLook
  size: { width: number; height: number }
  highlights: HighlightSets
  isActive: boolean
  isSelected: boolean
  /** Whether the next photograph of the scene is selected. */
  isNextSelected: boolean
  isFirstInScene: boolean
  isLastInScene: boolean
  isInActiveScene: boolean
  firstPassLoading: boolean
  /** The distance from the start of the strip. */
  offset: number
}

export const FilmstripItem = memo(function FilmstripItem(props: FilmstripItemProps) {
  const {
    image,
    index,
    number,
    lastNumber,
    count,
    look,
    size,
    highlights,
    isActive,
    isSelected,
    isInActiveScene,
    offset,
  } = props
  const { onBottom, thumbnailSize, assessmentDisplayMode } = look
  const picture = filmstripThumbnailSizes[thumbnailSize]
  const { isPointedAt, pointer } = useThumbnailPointer(image.id)
  // The constant assertion keeps side as one of two literal values instead of a general string.
  // The same object is spread into the rating and the tags, so both react alike to pointing and
  // selection.
  const decisions = { image, isActive, isSelected, isPointedAt, side: onBottom ? 'above' : 'right' } as const
  // The first item of a scene also has a line at its start, and one more pixel makes room for it.
  // With a width of 100 it becomes 101, less two lines leaves 99, the same as 100 less one line
  // for the others. The pictures thus keep their size.
  const longer = props.isFirstInScene ? 1 : 0
  return (
    <div
      role="option"
      tabIndex={-1} // the list handles the keys
      {...optionProps({ image, place: index + 1, count, isActive, isSelected })}
      {...pointer}
      style={{
        ...(onBottom
          ? { left: offset, width: size.width + longer, height: size.height + 1 }
          : { top: offset, width: size.width, height: size.height + longer }),
        ...outline(props),
      }}
      className={cn(
        // a click leaves the focus on this item while keys move to other photographs, so only the active one shows the
        // focus
        'group absolute flex border outline-0 outline-pukeko',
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
          isAwaited={props.firstPassLoading}
          isPointedAt={isPointedAt}
        />
      )}
      <div className="flex min-h-0 grow flex-col px-[6px] pt-[6px]">
        <AspectRatioBox explicitWidth={picture.width} className="picture-planes">
          <StyledThumbnail image={image} place={picture} />
          <ImageCountBadge
            image={image}
            startIndex={number}
            endIndex={lastNumber}
            imageCount={count}
            isActive={isActive}
            isSelected={isSelected}
            isPointedAt={isPointedAt}
            trigger="filmstrip_badge"
          />
        </AspectRatioBox>
        <div className="flex min-h-0 grow flex-col items-center justify-center" style={{ width: picture.width }}>
          {look.showFilenamesOnThumbnails && (
            <FilenameLabel filename={splitFilenameForDisplay(image.filename)} className="text-10 leading-[14px]" />
          )}
          {look.showRatingsOnThumbnails && (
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

/**
 * Returns the colours of the lines around an item. They outline the active scene as a whole, and also selected
 * photographs. The strip defines the colours.
 */
function outline(props: FilmstripItemProps) {
  const { look, isSelected, isNextSelected, isInActiveScene, isFirstInScene, isLastInScene } = props
  const [strong, weak] = ['var(--strip-outline)', 'var(--strip-line)']
  // Colours the two edges along the strip and also the start edge, which is visible in the first
  // item of a scene only.
  const isMarked = isSelected || isInActiveScene
  const side = isMarked ? strong : weak
  // The end line also serves as the start line of the next item in the scene. If B alone is
  // selected in the scene A, B, C, then A draws a strong end line and B a strong line on its other
  // three sides, which closes the frame around B. The last item of the active scene closes the
  // outline of the scene.
  const isEndMarked = isSelected || isNextSelected || (isLastInScene && isInActiveScene)
  // Between two unselected photographs inside the active scene, the line gets its own colour, so
  // the scene reads as one block with divisions and not as separate frames.
  const end = isEndMarked ? strong : isInActiveScene ? 'var(--strip-scene-line)' : weak
  // Other items have no start line, since the item before them has already drawn it. Giving them
  // one would double the line between neighbours.
  const start = isFirstInScene ? 1 : 0
  // CSS lists border colours as top, right, bottom, left. The end is therefore the second value in
  // a horizontal strip and the third in a vertical one.
  return look.onBottom
    ? { borderColor: `${side} ${end} ${side} ${side}`, borderLeftWidth: start }
    : { borderColor: `${side} ${side} ${end} ${side}`, borderTopWidth: start }
}
