/*
 * Draws the photographs of the active scene as absolutely placed options along the strip. The
 * strip component works out where the scene's images begin, turns the visible pixels into a range
 * of indexes, and renders just that range. It hands each thumbnail finished values, so that the
 * memoized thumbnail need not know its neighbours. The thumbnail chooses its rank, colours and
 * separating line, and mounts its tooltips only while the pointer is on it. Indexes count all
 * displayed images, and the start of `span` is subtracted wherever a position within the scene is
 * needed.
 */
import { memo, type ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectShootHighlightSets } from '../../../assessments/select/highlights.ts'
import type { RecordList } from '../../../core/records.ts'
import { selectSortOption } from '../../../filters/order.ts'
import { selectSceneMetadataById } from '../../../filters/scenes.ts'
import { includesPosition } from '../../../filters/selection.ts'
import { type Asset, isRated } from '../../../images/model/image.ts'
import type { SortKey } from '../../../images/model/sort.ts'
import { selectScenesViewSortOrder } from '../../../preferences/select.ts'
import { StyledThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { cn } from '../../../ui/cn.ts'
import type { Span } from '../../../ui/lists/lines.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { AspectRatioBox } from '../../../ui/pictures/AspectRatioBox.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { DuplicateCountButton, useIsInStack } from '../../stacks/DuplicateCountButton.tsx'
import { verdictColour } from '../../verdicts/verdictColour.ts'
import { type StripSide, scenesStripLengths, scenesStripWidths, startOfSceneImages } from '../model/scenesFilmstrip.ts'
import { optionProps } from '../optionProps.ts'
import { useThumbnailPointer } from '../useThumbnailPointer.ts'
import { RatedBadge } from './RatedBadge.tsx'

interface ActiveSceneImageStripProps {
  side: StripSide
  images: RecordList<Asset>
  /** The positions of the scene's images among all displayed ones. */
  span: Span
  /**
   * The index of the scene along the strip, starting at 0. It is multiplied by the length of a
   * scene to find its middle.
   */
  scene: number
  /**
   * Counts all displayed images, as `span` does, not those of the scene.
   */
  activeIndex: number
  /**
   * Positions among all displayed images, too.
   */
  selected: Uint32Array
  /** The visible part of the list, in pixels. A burst can have hundreds of images. */
  sight: { start: number; end: number }
  /** The length of the whole list. */
  total: number
}

/** The photographs of the active scene. The active one is next to the middle of its scene. */
export function ActiveSceneImageStrip(props: ActiveSceneImageStripProps) {
  const { side, images, span, scene, activeIndex, selected, sight, total } = props
  // In reverse order the places count down: with a span from 10 to 15, index 14 has place 1 and
  // index 10 has place 5.
  const isReversed = useSelector(selectScenesViewSortOrder) === 'reverseChronological'
  const { image: length, scene: sceneLength } = scenesStripLengths[side]
  const count = span.last - span.first
  const room = sight.end - sight.start
  // Negative if a long burst reaches beyond the beginning. On the left, with scene 0, 100 images,
  // the one at 50 active, a room of 800 and a total of 4000, it is 400 - 50.5 * 56 = -2428. If the
  // images did not have to be moved in, the middle of the active one is exactly that of the scene,
  // which `isBesideScene` tests with `===`.
  const start = startOfSceneImages({ side, scene, count, active: activeIndex - span.first, total, room })
  // Returns which image of the scene lies at an offset in the list, limited to 0 and `count`. With
  // a start of -2428, offset 0 is in image 43 and offset 800 in image 57.
  const at = (offset: number) => Math.min(Math.max(Math.floor((offset - start) / length), 0), count)
  const first = span.first + at(sight.start)
  // The end is exclusive, so 1 is added to include the image that is cut off at the edge. The
  // limit keeps out images of the next scene. If the list is scrolled past the images, `first`
  // equals `span.last` and nothing is drawn.
  const last = Math.min(span.last, span.first + at(sight.end) + 1)
  return Array.from({ length: last - first }, (_, step) => {
    const index = first + step
    const image = images.at(index)!
    const isLast = index === span.last - 1
    // The line lies between this image and the next, so it is marked if either of them is. The
    // image after the last one belongs to another scene and must not count. A selected neighbour
    // takes precedence over an active one.
    const isMarked = (mark: (index: number) => boolean) => mark(index) || (!isLast && mark(index + 1))
    const isActive = (index: number) => index === activeIndex
    return (
      <SceneImageThumbnail
        key={image.id}
        image={image}
        side={side}
        offset={start + (index - span.first) * length}
        place={isReversed ? span.last - index : index - span.first + 1}
        count={count}
        isActive={isActive(index)}
        isBesideScene={start + (index - span.first + 0.5) * length === (scene + 0.5) * sceneLength}
        isSelected={includesPosition(selected, index)}
        line={
          isLast
            ? undefined
            : isMarked(at => includesPosition(selected, at))
              ? 'selected'
              : isMarked(isActive)
                ? 'active'
                : 'plain'
        }
      />
    )
  })
}

interface SceneImageThumbnailProps {
  image: Asset
  side: StripSide
  /**
   * The distance from the beginning of the list, not of its visible part. It can be negative.
   */
  offset: number
  /**
   * Starts at 1, and also serves as the rank of an image without a scene rank.
   */
  place: number
  count: number
  isActive: boolean
  /** Whether the thumbnail is next to its scene, and points at it. */
  isBesideScene: boolean
  isSelected: boolean
  /**
   * Undefined for the last image of the scene, which has no line after it.
   */
  line: 'selected' | 'active' | 'plain' | undefined
}

const lines = { selected: 'bg-shadyLady', active: 'bg-gumboot', plain: 'bg-cinderBlock dark:bg-gumboot' }

/**
 * Apart from the image, the props are plain values, so `memo` skips thumbnails that keep their
 * image object and values. Passing a new object or function here would render them all again with
 * the strip.
 */
const SceneImageThumbnail = memo(function SceneImageThumbnail(props: SceneImageThumbnailProps) {
  const { image, side, offset, place, count, isActive, isBesideScene, isSelected, line } = props
  const onBottom = side === 'bottom'
  const highlights = useSelector(selectShootHighlightSets)
  const isInStack = useIsInStack(image)
  const { isPointedAt, pointer } = useThumbnailPointer(image.id)
  // The scene rank starts at 0, hence the 1 added. The comparison is with undefined because 0 is a
  // valid rank.
  const rank = image.firstPassPlusResult?.sceneRank === undefined ? place : image.firstPassPlusResult.sceneRank + 1
  // An unlikely image gets no verdict colour unless it has a `firstPassPlusResult`. Without a
  // colour, the rank falls back to the neutral classes below.
  const isPlain = !image.firstPassPlusResult && image.firstPassResult === 'unlikely'
  const colour = isPlain ? undefined : verdictColour(image, highlights)
  const { image: length } = scenesStripLengths[side]
  const { scenes } = scenesStripWidths[side]
  // Shared by both branches below, with and without a tooltip. The branches have different element
  // types, so React mounts this content anew when the pointer comes or goes, and state inside it
  // is lost.
  const content = (
    <span className="flex">
      <span
        style={{ backgroundColor: colour }}
        className={cn(
          'flex w-[18px] shrink-0 items-center justify-center font-bold text-9 tabular-nums',
          colour ? 'text-arcticFox' : 'bg-ballBearing text-shadyLady dark:bg-kahu dark:text-tyranus',
        )}
      >
        {rank}
      </span>
      <AspectRatioBox explicitWidth={onBottom ? 75 : 76} className="picture-planes">
        <StyledThumbnail image={image} />
        {isInStack && (
          <DuplicateCountButton
            image={image}
            trigger="scenes_badge"
            className="absolute top-1 right-1"
            buttonClassName="rounded-3 bg-cinderBlock text-gumboot hover:bg-stealthBomber hover:text-arcticFox"
          />
        )}
      </AspectRatioBox>
    </span>
  )
  // The outer box fills the whole length of the item, while the padding of the inner one shows its
  // background as a frame. The arrow is a small square turned by 45 degrees that inherits this
  // background, so it follows the frame's colour. Being active takes precedence over being
  // selected.
  return (
    <div
      role="option"
      tabIndex={-1} // the list handles the keys
      {...optionProps({ image, place, count, isActive, isSelected })}
      {...pointer}
      style={onBottom ? { left: offset, width: length, bottom: scenes } : { top: offset, height: length, left: scenes }}
      className={cn('absolute flex items-center outline-none', onBottom && 'items-end pb-[2px]')}
    >
      <div
        className={cn(
          'relative p-[2px]',
          isActive
            ? 'bg-stealthBomber dark:bg-arcticFox'
            : isSelected
              ? 'bg-gumboot hover:bg-stealthBomber'
              : 'bg-ballBearing hover:bg-cinderBlock dark:bg-kahu dark:hover:bg-gumboot',
          !onBottom && 'ml-[3px]',
        )}
      >
        {isActive && isBesideScene && (
          <span
            className={cn(
              'absolute size-2 rotate-45 bg-inherit',
              onBottom ? '-bottom-1 left-1/2 -ml-1' : 'top-1/2 -left-1 -mt-1',
            )}
          />
        )}
        {isPointedAt ? (
          <RankTooltip image={image} rank={rank} side={side}>
            {content}
          </RankTooltip>
        ) : (
          content
        )}
        {isRated(image) && (
          <span
            className={cn(
              'absolute z-2 flex',
              onBottom ? '-top-[7px] left-1/2 ml-[9px]' : 'top-0 -right-[7px] h-full items-center',
            )}
          >
            {isPointedAt ? (
              <ExplainedBadge image={image} side={side} />
            ) : (
              <RatedBadge {...image} layout={layoutOf(side)} />
            )}
          </span>
        )}
      </div>
      {line && (
        <span
          className={cn(
            'absolute',
            lines[line],
            onBottom ? 'top-[10px] right-0 bottom-[2px] w-px' : 'right-[7px] bottom-0 left-[3px] h-px',
          )}
        />
      )}
    </div>
  )
})

const layoutOf = (side: StripSide) => (side === 'bottom' ? 'horizontal' : 'vertical')

/**
 * A component of its own, so that its translation hook runs just for the thumbnail under the
 * pointer.
 */
function ExplainedBadge({ image, side }: Pick<RankTooltipProps, 'image' | 'side'>) {
  const { t } = useTranslation()
  return (
    <Tooltip text={t('viewer.sceneThumbnail.imageRated')} orientation={side === 'bottom' ? 'above' : 'right'}>
      <RatedBadge {...image} layout={layoutOf(side)} />
    </Tooltip>
  )
}

interface RankTooltipProps {
  image: Asset
  rank: number
  side: StripSide
  children: ReactNode
}

/** Explains the rank of a photograph in its scene, and what it is sorted by. */
function RankTooltip({ image, rank, side, children }: RankTooltipProps) {
  const { t } = useTranslation()
  // Expects an image with a scene, as the `!` skips the check.
  const scene = useSelector(selectSceneMetadataById).get(image.sceneId!)
  const sortOption = useSelector(selectSortOption)
  // If the scene is not found, both sizes are 0 and `filtered` is 'false'. With 3 of 5 images left
  // by the filters, it is 'true'.
  const { totalSize = 0, filteredSize = 0 } = scene ?? {}
  return (
    <Tooltip
      text={t({
        id: 'viewer.sceneThumbnail.rankTooltip',
        values: {
          rank,
          sceneSize: totalSize,
          filtered: String(filteredSize < totalSize),
          filteredSize,
          sortOrder: t(sceneThumbnailSortLabels[sortOption]),
        },
      })}
      orientation={side === 'bottom' ? 'above' : 'right'}
      arrowOffset={9}
      disableWhenPromptsShowing="scenic-tour"
      hideOnClick
    >
      {children}
    </Tooltip>
  )
}

/**
 * `satisfies` makes the type check fail if a sort key has no label, while `as const` keeps the
 * exact keys for `t`. Pseudo capture times share the labels of real ones.
 */
const sceneThumbnailSortLabels = {
  sceneRank: 'viewer.sceneThumbnail.sortOrder.bySceneRank',
  captureTime: 'viewer.sceneThumbnail.sortOrder.chronologically',
  captureTimeReverse: 'viewer.sceneThumbnail.sortOrder.reverseChronologically',
  pseudoCaptureTime: 'viewer.sceneThumbnail.sortOrder.chronologically',
  pseudoCaptureTimeReverse: 'viewer.sceneThumbnail.sortOrder.reverseChronologically',
  filename: 'viewer.sceneThumbnail.sortOrder.byFilename',
} as const satisfies Record<SortKey, string>
