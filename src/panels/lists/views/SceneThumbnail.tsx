/*
 * Draws one cell of the strip of scenes, either a thumbnail with its counts or a placeholder for
 * photographs that have no scene. Both cells get their position from placeOf, which turns a side,
 * an index and an offset along the strip into absolute coordinates, so the parent has to supply
 * the offset and nothing is measured here. The thumbnail is an option for a surrounding listbox
 * and passes its counts on to a small badge, which is coloured more strongly when the scene is
 * active or selected. The cells hold no state of their own: what they show follows from the props
 * and the translations.
 */
import { memo, type ReactNode } from 'react'
import type { Asset } from '../../../images/model/image.ts'
import { StyledThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { AspectRatioBox } from '../../../ui/pictures/AspectRatioBox.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { scenePointer } from '../../../viewer/thumbnailPointer.ts'
import { type StripSide, scenesStripLengths, scenesStripWidths } from '../model/scenesFilmstrip.ts'

/**
 * The offset is the distance in pixels from the start of the strip, counted from the left when the
 * strip is at the bottom and from the top when it is on the left.
 */
interface PlaceProps {
  side: StripSide
  index: number
  offset: number
}

interface SceneThumbnailProps extends PlaceProps {
  /** The first image of the scene. */
  image: Asset
  /**
   * The counts and states arrive as plain numbers and booleans, so the shallow comparison of memo
   * skips a cell when its image object and these values stay the same, even if the parent renders
   * again.
   */
  sceneCount: number
  imageCount: number
  ratedCount: number
  isActive: boolean
  isSelected: boolean
  /** The colour of the line to the previous scene, which belongs to both. */
  line: 'selected' | 'active' | 'plain' | undefined
}

/**
 * An undefined line is not looked up here. It becomes a transparent border, which takes up the
 * same pixel as a coloured one, so the content does not shift.
 */
const lines = {
  selected: 'border-shadyLady',
  active: 'border-gumboot',
  plain: 'border-cinderBlock dark:border-gumboot',
}

/** The thumbnail of a scene: its first photograph, its number of photographs, and how many are rated. */
export const SceneThumbnail = memo(function SceneThumbnail(props: SceneThumbnailProps) {
  const { side, index, offset, image, sceneCount, imageCount, ratedCount, isActive, isSelected, line } = props
  const { t } = useTranslation()
  // This text is used twice, in the tooltip over the counts and as the end of the accessible
  // label. The index is zero-based, so the scene at index 0 is announced and badged as number 1.
  const text = t({ id: 'scenesView.sceneTooltip', values: { count: imageCount, rated: ratedCount } })
  return (
    <div
      role="option"
      aria-selected={isSelected}
      aria-current={isActive}
      aria-label={`${t('scenesView.sceneBadge')} ${index + 1}, ${text}`}
      aria-posinset={index + 1}
      aria-setsize={sceneCount}
      data-thumbnail-scene-id={image.sceneId}
      tabIndex={-1}
      {...scenePointer(index)}
      style={placeOf({ side, index, offset })}
      className={cn(
        'absolute flex outline-none',
        side === 'bottom' ? 'bottom-0 border-l pl-px' : 'left-0 border-t pt-px',
        line ? lines[line] : 'border-transparent',
      )}
    >
      <div
        className={cn(
          'relative size-full border p-1',
          side === 'bottom' ? 'border-x-0' : 'border-y-0',
          isActive
            ? 'border-gumboot bg-stealthBomber dark:bg-arcticFox'
            : isSelected
              ? 'border-shadyLady bg-gumboot hover:bg-stealthBomber'
              : 'border-cinderBlock bg-ballBearing hover:bg-cinderBlock dark:border-gumboot dark:bg-kahu dark:hover:bg-gumboot',
        )}
      >
        <AspectRatioBox className="picture-planes">
          <StyledThumbnail image={image} />
        </AspectRatioBox>
        <Tooltip text={text} orientation="right" arrowOffset={4} className="absolute top-1 left-1 z-2">
          <Counts imageCount={imageCount} ratedCount={ratedCount} isMarked={isActive || isSelected} />
        </Tooltip>
        {isActive && (
          <span className="absolute bottom-1 left-1 z-2 bg-stealthBomber px-1 text-10 text-arcticFox leading-[16px] dark:bg-arcticFox dark:text-stealthBomber">
            <Message id="scenesView.sceneBadge" /> <b className="font-semibold">{index + 1}</b>
          </span>
        )}
      </div>
    </div>
  )
})

/**
 * The first cell is one pixel shorter than the others. With a scene length of 100, index 0 would
 * get 99 and index 1 would get 100. The length runs along the strip and the width across it, so
 * they swap between the width and height styles depending on the side.
 */
function placeOf({ side, index, offset }: PlaceProps) {
  const length = scenesStripLengths[side].scene - (index ? 0 : 1)
  const width = scenesStripWidths[side].scenes
  return side === 'bottom' ? { left: offset, width: length, height: width } : { top: offset, height: length, width }
}

interface CountsProps {
  imageCount: number
  ratedCount: number
  isMarked: boolean
}

/**
 * The rated part is guarded by a comparison and not by the bare number, because React would print
 * a bare 0 as text. With 12 photographs and none rated, the badge shows just 12.
 */
const Counts = ({ imageCount, ratedCount, isMarked }: CountsProps) => (
  <span
    className={cn(
      'flex items-center gap-1 rounded-br-3 px-1 text-10 tabular-nums leading-[16px]',
      isMarked
        ? 'bg-stealthBomber text-arcticFox dark:bg-arcticFox dark:text-stealthBomber'
        : 'bg-cinderBlock text-gumboot dark:bg-kahu dark:text-cinderBlock',
    )}
  >
    <Icon>
      <rect x=".5" y="1.5" width="7" height="5" />
    </Icon>
    {imageCount}
    {ratedCount > 0 && (
      <>
        <span className="h-2 w-px bg-current opacity-40" />
        <Icon>
          <circle cx="4" cy="4" r="3.5" />
          <circle cx="4" cy="4" r="1" fill="currentColor" stroke="none" />
        </Icon>
        {ratedCount}
      </>
    )}
  </span>
)

/**
 * The half-pixel coordinates of the shapes put the one-unit stroke exactly on whole pixels: a
 * rectangle from .5 with a width of 7 fills the box from 0 to 8.
 */
const Icon = ({ children }: { children: ReactNode }) => (
  <svg width="8" height="8" viewBox="0 0 8 8" fill="none" stroke="currentColor" aria-hidden="true">
    {children}
  </svg>
)

/** Shown for photographs without a scene: the engine is still finding it, or could not read them. */
export function SceneHolePlaceholder({
  isAwaited,
  image,
  ...place
}: PlaceProps & { isAwaited: boolean; image: Asset }) {
  // While the scene is awaited, the box pulses and explains itself in a tooltip, without the
  // photograph. Afterwards the text is false and the photograph is shown. The rest of the props go
  // to placeOf unchanged, so a placeholder takes exactly the space that a thumbnail at the same
  // index would.
  const { t } = useTranslation()
  const { side } = place
  return (
    <Tooltip
      text={isAwaited && t('loadingState.calculatingScenes')}
      orientation={side === 'bottom' ? 'above' : 'right'}
      transitionDelayClass="delay-0"
      style={placeOf(place)}
      className={cn(
        'absolute border border-cinderBlock bg-arcticFox p-1 dark:border-gumboot dark:bg-kahu',
        side === 'bottom' ? 'bottom-0' : 'left-0',
      )}
    >
      <AspectRatioBox className={cn(isAwaited && 'animate-pulse bg-cinderBlock dark:bg-gumboot')}>
        {!isAwaited && <StyledThumbnail image={image} />}
      </AspectRatioBox>
    </Tooltip>
  )
}
