/*
 * Draws one photograph of the grid as an option with its selection mark, picture and filename. The
 * cell keeps no selection of its own: it reports clicks with its position, and the parent passes
 * the result back as props. It is memoised, so a change elsewhere redraws it only if one of its
 * own props differs.
 */
import { memo, useMemo } from 'react'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
import { cn } from '../../../ui/cn.ts'
import { CheckCircleGlyph, SelectionCircleGlyph } from '../../../ui/icons/selectionGlyphs.tsx'
import { hasClosedMenu } from '../../../ui/keys/press.ts'
import type { CellPlace } from '../../../ui/lists/VirtualImageGrid.tsx'
import { FilenameLabel } from '../../../ui/pictures/FilenameLabel.tsx'
import type { CardImage } from '../../model/cardImages.ts'
import { CardThumbnail } from '../CardThumbnail.tsx'

/**
 * The id belongs to the place in the grid, not to the photograph. After a new sorting,
 * ingest-cell-7 can be another image.
 */
export const cellId = (position: number) => `ingest-cell-${position}`

interface IngestCellProps {
  image: CardImage
  position: number
  place: CellPlace
  isActive: boolean
  isSelected: boolean
  /**
   * Pass the same function and the same place object between renders, because memo compares props
   * by identity and a new one redraws the cell.
   */
  onClick: (position: number, isRange: boolean) => void
}

/** A photograph that can be selected for copying. */
export const IngestCell = memo(function IngestCell({
  image,
  position,
  place,
  isActive,
  isSelected,
  onClick,
}: IngestCellProps) {
  const { path, filename } = image
  const { style, isFirstRow, isFirstColumn, picture } = place
  // Splits the name again only when it changes, not each time the cell is selected or becomes
  // active.
  const name = useMemo(() => splitFilenameForDisplay(filename), [filename])
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the grid hears the keys
    <div
      id={cellId(position)}
      role="option"
      aria-selected={isSelected}
      aria-label={filename}
      data-testid={`ingest-image-${path}`}
      style={style}
      onClick={event => {
        // Comes before the check for a menu, so handlers around the cell do not get the click even
        // when it is ignored here.
        event.stopPropagation()
        // A click that has just closed a menu does not change the selection. Holding Shift asks
        // for a range, which the parent works out from the position.
        if (!hasClosedMenu(event)) onClick(position, event.shiftKey)
      }}
      className={cn(
        'group/cell absolute flex flex-col border-r border-b text-11',
        isFirstRow && 'border-t',
        isFirstColumn && 'border-l',
        isSelected ? 'z-1 border-robotFriend bg-ballBearing' : 'border-cinderBlock bg-white hover:bg-mankey',
        isActive &&
          'group-has-focus-visible:outline-2 group-has-focus-visible:outline-pukeko group-has-focus-visible:-outline-offset-2',
      )}
    >
      <span className="absolute top-0 left-0 z-1 flex size-8 items-center justify-center">
        {isSelected ? <CheckCircleGlyph /> : <SelectionCircleGlyph />}
      </span>
      <span className="flex shrink-0 overflow-hidden p-2" style={{ height: picture.height }}>
        <CardThumbnail image={image} isLarge />
      </span>
      <span data-testid="thumbnail-filename" className="flex min-h-0 grow items-center justify-center px-2">
        <FilenameLabel filename={name} />
      </span>
    </div>
  )
})
