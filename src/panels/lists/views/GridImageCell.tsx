/*
 * Draws one cell of the photograph grid and reports the pointer, both for the cell and for its
 * verdict area. The grid decides where the cell lies and whether it is active, selected or dimmed,
 * and the cell turns this into borders and colours. Pointing at the verdict area sets the hovered
 * scene, which comes back from the grid as dimmed cells and an outline.
 */
import { memo } from 'react'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
import type { Asset } from '../../../images/model/image.ts'
import { StyledCellThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { cn } from '../../../ui/cn.ts'
import type { CellPlace } from '../../../ui/lists/VirtualImageGrid.tsx'
import { AspectRatioBox } from '../../../ui/pictures/AspectRatioBox.tsx'
import { FilenameLabel } from '../../../ui/pictures/FilenameLabel.tsx'
import { goToView } from '../../../viewer/goToView.ts'
import { expectHoveredScene, setHoveredSceneId } from '../../../viewer/hoveredScene.ts'
import { isPressed } from '../../../viewer/thumbnailPointer.ts'
import { FirstPassIndicator, VerdictBadge } from '../../verdicts/FirstPassIndicator.tsx'
import { optionProps } from '../optionProps.ts'
import { useThumbnailPointer } from '../useThumbnailPointer.ts'
import { ImageCountBadge } from './ImageCountBadge.tsx'
import { ThumbnailRating, ThumbnailTags } from './ThumbnailDecisions.tsx'

interface GridImageCellProps {
  image: Asset
  /**
   * Starts at 0, while the place passed to optionProps starts at 1, so position 0 is announced as
   * item 1 of count.
   */
  position: number
  place: CellPlace
  /** The number among all photographs, including hidden members of stacks. */
  number: number
  /** Larger than `number` for a stack. */
  lastNumber: number
  count: number
  isActive: boolean
  isSelected: boolean
  /** Whether another scene is highlighted. */
  isDimmed: boolean
}

/** A photograph in the grid, with its name, rating and other decisions. */
export const GridImageCell = memo(function GridImageCell(props: GridImageCellProps) {
  const { image, position, place, number, lastNumber, count, isActive, isSelected, isDimmed } = props
  const { isPointedAt, pointer } = useThumbnailPointer(image.id)
  // The side is left out here because the rating and the tags need different ones: in the last
  // column the tags open to the left, where there is still room.
  const decisions = { image, isActive, isSelected, isPointedAt }
  // Each cell draws its right and bottom line, and the first row and column add the missing top
  // and left ones, so neighbours share a single line. A marked cell must also colour the lines
  // that belong to the cells above and to the left. The shadow, shifted by one pixel up and left,
  // does this. It is present in unmarked cells too, where it is transparent, so marking a cell
  // changes only its colour. The verdict area and the tags have the same width, which keeps the
  // rating in the middle.
  return (
    <div
      role="option"
      tabIndex={-1} // the list handles the keys
      {...optionProps({ image, place: position + 1, count, isActive, isSelected })}
      {...pointer}
      onDoubleClick={() => isPressed(image.id) && goToView('loupe')}
      style={place.style}
      className={cn(
        'group absolute flex flex-col border-r border-b p-2 outline-0',
        isDimmed && 'opacity-50 transition-opacity duration-100',
        place.isFirstRow && 'border-t',
        place.isFirstColumn && 'border-l',
        // an outline, a shadow that comes and goes, or a change of z-index would make the browser compose all layers of
        // the page again
        'shadow-[-1px_-1px_0_transparent]',
        isActive || isSelected ? 'border-shadyLady shadow-shadyLady' : 'border-cinderBlock dark:border-gumboot',
        isActive
          ? 'bg-stealthBomber text-cinderBlock dark:bg-arcticFox dark:text-tyranus'
          : isSelected
            ? 'bg-gumboot text-robotFriend hover:bg-stealthBomber'
            : 'bg-ballBearing text-gumboot hover:bg-cinderBlock dark:bg-kahu dark:text-tyranus dark:hover:bg-kahuHover',
      )}
    >
      <AspectRatioBox className="picture-planes">
        <StyledCellThumbnail image={image} place={place.picture} />
        <ImageCountBadge
          image={image}
          startIndex={number}
          endIndex={lastNumber}
          imageCount={count}
          isActive={isActive}
          isSelected={isSelected}
          isPointedAt={isPointedAt}
          trigger="grid_badge"
        />
      </AspectRatioBox>
      <FilenameLabel filename={splitFilenameForDisplay(image.filename)} className="h-[18px] text-10 leading-[18px]" />
      <div className="flex items-center justify-between">
        <span
          className="flex w-7"
          onPointerMove={() => expectHoveredScene(image.sceneId ?? null)}
          onPointerLeave={() => setHoveredSceneId(null)}
        >
          {isPointedAt ? (
            <FirstPassIndicator image={image} orientation="above" alignment="left" />
          ) : (
            <VerdictBadge image={image} />
          )}
        </span>
        <ThumbnailRating {...decisions} side="right" />
        <span className="flex w-7 justify-end gap-1">
          <ThumbnailTags {...decisions} side={place.isLastColumn ? 'left' : 'right'} />
        </span>
      </div>
    </div>
  )
})
