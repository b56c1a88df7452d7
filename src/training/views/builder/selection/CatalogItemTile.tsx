/*
 * Draws a folder or collection as a checkbox tile with a cover, a badge, a line of facts and its
 * name or path. Two counts steer its look: the available images decide whether there is a cover
 * and a count, and the images left by the filters decide whether it can be selected. The tile
 * holds no state; a click or key press passes the item to onToggle, and the new selection comes
 * back as a prop. Keyboard focus is steered from outside as well, through isTabStop and the
 * position written to the element.
 */
import { Check, Folder, FolderX, Images, Lock, Minus, Plus } from 'lucide-react'
import { type KeyboardEvent, memo, type ReactNode } from 'react'
import { helpLinkTags } from '../../../../guidance/helpLinks.tsx'
import { cn } from '../../../../ui/cn.ts'
import { ShortenedPath } from '../../../../ui/forms/ShortenedPath.tsx'
import { DateText } from '../../../../ui/locales/DateText.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import type { CatalogFilters } from '../../../model/catalogFilters.ts'
import type { BuilderCatalogItem } from '../../../model/selections.ts'
import { CatalogItemCover } from './CatalogItemCover.tsx'

interface CatalogItemTileProps {
  item: BuilderCatalogItem
  /** The tile's index in the grid. */
  position: number
  /**
   * Gives the tile tabIndex 0 instead of -1. The others can still be focused by script, though the
   * Tab key passes over them.
   */
  isTabStop: boolean
  isSelected: boolean
  filters: CatalogFilters
  /** The number of characters of a path that fit. */
  pathLength: number
  /**
   * Takes the item as an argument, so one function can serve all tiles. memo skips a render only
   * while this and the other props keep their identity, so a new function on each render would
   * defeat it.
   */
  onToggle: (item: BuilderCatalogItem) => void
}

/** Shows a folder or a collection that a click selects. */
export const CatalogItemTile = memo(function CatalogItemTile(props: CatalogItemTileProps) {
  const { item, position, isTabStop, filters, pathLength, onToggle } = props
  const isAvailable = item.availableCount > 0
  const isSelectable = item.filteredImageCount > 0
  // An item whose images are all filtered out is drawn as unselected though it may still be in the
  // selection. With 40 available and 0 filtered images, the cover stays but is dimmed, and the box
  // is unchecked. The badge gets the unmasked prop, so it still shows that the item is selected.
  const isSelected = props.isSelected && isSelectable
  const pressKey = (event: KeyboardEvent) => {
    // Keys pressed on something inside the tile, such as the help link, bubble up to here.
    // Comparing target and currentTarget leaves them to that element, so Enter on the link doesn't
    // toggle the tile.
    if ((event.key !== ' ' && event.key !== 'Enter') || event.target !== event.currentTarget) return
    event.preventDefault() // keeps the space bar from scrolling the page
    onToggle(item)
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: it contains a link
    <div
      role="checkbox"
      aria-checked={isSelected}
      aria-disabled={!isSelectable}
      aria-label={item.name ?? item.absolutePath}
      tabIndex={isTabStop ? 0 : -1}
      data-position={position}
      data-testid="builder-item"
      onClick={() => onToggle(item)}
      onKeyDown={pressKey}
      className={cn(
        'group flex min-w-0 select-none flex-col border bg-white dark:bg-kahu',
        isSelected
          ? 'border-stealthBomber ring-1 ring-stealthBomber dark:border-arcticFox dark:ring-arcticFox'
          : isAvailable
            ? 'border-cinderBlock dark:border-white/10'
            : 'border-transparent',
        isSelectable && !isSelected && 'hover:border-robotFriend dark:hover:border-tyranus',
      )}
    >
      <CatalogItemCover
        item={item}
        hasAvailableImages={isAvailable}
        overlayMatter={
          <>
            {!isSelectable && <span className="absolute inset-0 bg-ballBearing/80 dark:bg-kahu/80" />}
            <TileBadge isSelected={props.isSelected} isSelectable={isSelectable} isLocked={item.isInPreviousTraining} />
          </>
        }
      />
      <div
        className={cn(
          'flex min-w-0 grow flex-col justify-center gap-2 px-3 text-13',
          isSelected && 'font-semibold',
          !isSelectable && 'text-shadyLady dark:text-tyranus',
          !isAvailable && 'opacity-60',
        )}
      >
        <p className="line-clamp-2 text-11 leading-4">
          {item.lastEditedAt === null ? (
            <Message id="profiles.new.builder.selectionPanel.item.dateUnknown" />
          ) : (
            <DateText value={item.lastEditedAt} format="descriptiveDatetime" />
          )}
          {'\u00a0•\u00a0'}
          {isAvailable ? (
            <Message
              id="profiles.new.builder.selectionPanel.catalogItem.imageCount"
              values={countValues(item, filters)}
            />
          ) : (
            <Message
              id="profiles.new.builder.selectionPanel.catalogItem.noAvailableImages"
              values={{ link: helpLinkTags.guideNoCatalogItemImages }}
            />
          )}
          {!item.exists && (
            <>
              {'\u00a0•\u00a0'}
              <Message id="profiles.new.builder.selectionPanel.catalogItem.missing" />
            </>
          )}
        </p>
        <p className="flex min-w-0 items-center gap-2" data-private="">
          {item.name === undefined ? (
            <ShortenedPath
              path={item.absolutePath ?? ''}
              maxLength={pathLength}
              layout="inherit"
              icon={<ItemIcon item={item} />}
            />
          ) : (
            <>
              <ItemIcon item={item} />
              <span className="truncate">{item.name}</span>
            </>
          )}
        </p>
      </div>
    </div>
  )
})

/**
 * The count shown is what the filters leave, not all available images. A missing or empty list
 * counts as no filter: with colorLabels empty and one entry in starRatings, someFiltersActive is
 * true.
 */
const countValues = (item: BuilderCatalogItem, filters: CatalogFilters) => ({
  imageCount: item.filteredImageCount,
  editedAndExported: filters.historyStep === 'editedAndExported',
  someFiltersActive: [filters.colorLabels, filters.starRatings, filters.pickedStatus].some(list => list?.length),
})

function ItemIcon({ item }: { item: BuilderCatalogItem }) {
  // Being missing comes first, so a collection that no longer exists also gets the crossed-out
  // folder.
  const Icon = !item.exists ? FolderX : item.name === undefined ? Folder : Images
  return <Icon size={14} strokeWidth={1.5} aria-hidden className="shrink-0" />
}

interface TileBadgeProps {
  isSelected: boolean
  isSelectable: boolean
  /** Whether the style has already learned from it, so that it stays selected. */
  isLocked: boolean
}

/** Shows whether the item is selected, and under the pointer what a click would do. */
function TileBadge({ isSelected, isSelectable, isLocked }: TileBadgeProps) {
  // An item that is neither selected nor selectable gets no badge, since false renders nothing.
  if (!isSelected)
    return (
      isSelectable && (
        <Badge className="bg-white/90 text-gumboot group-hover:bg-pukeko group-hover:text-white">{plus}</Badge>
      )
    )
  // Checked only after the selection, so an unselected item from an earlier training shows the
  // plus. The lock doesn't change under the pointer, unlike the check mark, which turns into a
  // minus.
  if (isLocked) return <Badge className="bg-stealthBomber text-white">{lock}</Badge>
  return (
    <Badge className="bg-pukeko text-white">
      <span className="group-hover:hidden">{check}</span>
      <span className="hidden group-hover:block">{minus}</span>
    </Badge>
  )
}
/**
 * The icons below are built once and reused by all tiles, which works because they take no props
 * from a tile.
 */
const icon = { size: 16, strokeWidth: 2, 'aria-hidden': true } as const
const plus = <Plus {...icon} />
const minus = <Minus {...icon} />
const check = <Check {...icon} />
const lock = <Lock {...icon} size={14} />

/**
 * Placed against the cover, which is positioned relative for it. The hover styles passed in react
 * to the whole tile, as that carries the group class.
 */
const Badge = ({ className, children }: { className: string; children: ReactNode }) => (
  <span
    className={cn(
      'absolute top-2 left-2 flex size-7 items-center justify-center rounded-full shadow-smallButton transition-colors',
      className,
    )}
  >
    {children}
  </span>
)
