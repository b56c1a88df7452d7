import { type KeyboardEvent, memo, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
import { helpArticles } from '../../../guidance/helpLinks.tsx'
import { Button } from '../../../ui/buttons/Button.tsx'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { SortDirectionButton } from '../../../ui/buttons/SortDirectionButton.tsx'
import { ToolbarDivider } from '../../../ui/buttons/ToolbarDivider.tsx'
import { cn } from '../../../ui/cn.ts'
import { CheckCircleGlyph, SelectionCircleGlyph } from '../../../ui/icons/selectionGlyphs.tsx'
import { BuilderMainPanel, PanelHeading } from '../../../ui/layout/columns.tsx'
import { type CellPlace, VirtualImageGrid } from '../../../ui/lists/VirtualImageGrid.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ingestIntroIllustrations, useIngestIntroState } from '../../../ui/onboarding/ingestIntro.ts'
import { FilenameLabel } from '../../../ui/pictures/FilenameLabel.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import type { CardImage } from '../../model/cardImages.ts'
import { marksAfterClick, type SortedImages } from '../../model/selection.ts'
import { marksChanged, sortDirectionToggled } from '../../state.ts'
import { useIngest } from '../../useIngest.tsx'
import { CardThumbnail } from '../CardThumbnail.tsx'
import { useIngestRoute, useSelectAll } from './IngestPage.tsx'

const THUMBNAIL_WIDTH = 250

/** The photographs of all chosen folders: a click takes one along, or leaves it. */
export function IngestGrid() {
  const { t } = useTranslation()
  const { existingProject } = useIngestRoute()
  const { state, images } = useIngest()
  const { origins } = state
  return (
    <BuilderMainPanel
      header={
        <PanelHeading
          position="left"
          message={t(existingProject ? 'ingest.copyMoreIntoProject' : 'ingest.filesToCopyTitle')}
        />
      }
      toolbar={origins.length > 0 && <GridToolbar />}
    >
      {origins.length === 0 ? (
        <div className="flex h-full items-center justify-center border-cinderBlock border-t bg-mankey">
          <img src={ingestIntroIllustrations.points[1]} alt="" className="size-32 opacity-60" />
        </div>
      ) : images.length || origins.some(({ images }) => !images) ? (
        <Cells />
      ) : (
        <p className="flex h-full items-center justify-center text-14 text-shadyLady">{t('ingest.noSessions')}</p>
      )}
    </BuilderMainPanel>
  )
}

function Cells() {
  const { t } = useTranslation()
  const { state, dispatch, getState, images } = useIngest()
  const { selectNone } = useSelectAll()
  const { marks } = state
  const [reached, setReached] = useState<{ images: SortedImages; position: number }>()
  const active = reached ? placeNow(reached, images) : null
  const columns = useRef(1)

  const click = useCallback(
    (position: number, isRange: boolean) => {
      setReached({ images, position })
      dispatch(marksChanged(marksAfterClick(getState().marks, position, images, isRange)))
    },
    [dispatch, getState, images],
  )

  function press(event: KeyboardEvent) {
    const steps: Partial<Record<string, number>> = {
      ArrowRight: 1,
      ArrowLeft: -1,
      ArrowDown: columns.current,
      ArrowUp: -columns.current,
      Home: -images.length,
      End: images.length,
      ' ': 0,
    }
    const step = steps[event.key]
    if (step === undefined || !images.length) return
    event.preventDefault()
    const next = active === null ? 0 : Math.min(Math.max(active + step, 0), images.length - 1)
    if (!step || event.shiftKey) click(next, event.shiftKey)
    else setReached({ images, position: next })
  }

  const renderCell = (position: number, place: CellPlace) => {
    const image = images.all[position]!
    return (
      <IngestCell
        key={image.path}
        image={image}
        position={position}
        place={place}
        isActive={position === active}
        isSelected={!!marks[image.mark]}
        onClick={click}
      />
    )
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the list in it has the keyboard
    <div className="ingest-gridview group absolute inset-0" onKeyDown={press} onClick={selectNone}>
      <VirtualImageGrid
        items={images}
        activeIndex={active}
        thumbnailWidth={THUMBNAIL_WIDTH}
        isCompact
        label={t('ingest.filesToCopyTitle')}
        following={stay}
        renderCell={renderCell}
        onLayout={({ columnCount }) => {
          columns.current = columnCount
        }}
      />
    </div>
  )
}
const stay = () => 'stay' as const

/** In another order the keyboard stays at its photograph. */
function placeNow({ images, position }: { images: SortedImages; position: number }, now: SortedImages): number | null {
  const place = images === now ? position : now.indexOf(images.idAt(position)!)
  return place < 0 ? null : place
}

interface IngestCellProps {
  image: CardImage
  position: number
  place: CellPlace
  isActive: boolean
  isSelected: boolean
  onClick: (position: number, isRange: boolean) => void
}

const IngestCell = memo(function IngestCell({
  image,
  position,
  place,
  isActive,
  isSelected,
  onClick,
}: IngestCellProps) {
  const { path, filename } = image
  const { style, isFirstRow, isFirstColumn, picture } = place
  const name = useMemo(() => splitFilenameForDisplay(filename), [filename])
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the grid hears the keys
    <div
      role="option"
      aria-selected={isSelected}
      aria-label={filename}
      data-testid={`ingest-image-${path}`}
      style={style}
      onClick={event => {
        event.stopPropagation()
        onClick(position, event.shiftKey)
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

const PULSES_AFTER_MS = 10_000

function GridToolbar() {
  const { t } = useTranslation()
  const { state, dispatch, images, chosenCount } = useIngest()
  const { selectAll, selectNone } = useSelectAll()
  const [intro, setIntro] = useIngestIntroState()
  useEffect(() => {
    if (intro !== 'pending') return
    const timer = setTimeout(setIntro, PULSES_AFTER_MS, 'active')
    return () => clearTimeout(timer)
  })
  const areAllSelected = chosenCount === images.length
  return (
    <div
      role="toolbar"
      className="flex min-h-12 shrink-0 flex-wrap items-center gap-2 border-cinderBlock border-y px-4 py-1"
    >
      <Button
        compact
        disabled={areAllSelected}
        data-testid={`all-images-selected-${areAllSelected}`}
        onClick={selectAll}
      >
        {t('ingest.imageSelection.selectAll')}
      </Button>
      <Button compact variant="secondary" disabled={!chosenCount} onClick={selectNone}>
        {t('ingest.imageSelection.deselectAll')}
      </Button>
      <ToolbarDivider />
      <CountBadge selectedCount={chosenCount} totalCount={images.length} />
      {helpArticles.cardIngest && (
        <HelpArticleButton
          url={helpArticles.cardIngest}
          ping={intro === 'active'}
          callback={() => setIntro('inactive')}
        />
      )}
      <ToolbarDivider />
      <span className="flex items-center gap-1 text-12">
        {t('ingest.filename')}
        <SortDirectionButton
          sortDirection={state.sortDirection}
          setSortDirection={() => dispatch(sortDirectionToggled())}
        />
      </span>
    </div>
  )
}

function CountBadge({ selectedCount, totalCount }: { selectedCount: number; totalCount: number }) {
  const { t, formatNumber } = useTranslation()
  const text = t({ id: 'ingest.count.tooltip', values: { selectedCount, totalCount } })
  return (
    <Tooltip text={text} orientation="above">
      <span
        role="status"
        aria-label={text}
        data-testid="ingest-count"
        className="flex items-center gap-1 text-11 tabular-nums"
      >
        <CheckCircleGlyph size={12} outlined={false} />
        {formatNumber(selectedCount)}/{formatNumber(totalCount)}
      </span>
    </Tooltip>
  )
}
