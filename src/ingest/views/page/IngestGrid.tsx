import { type KeyboardEvent, memo, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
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
import { ingestArticle } from '../../helpArticle.ts'
import type { CardImage } from '../../model/cardImages.ts'
import { selectionAfterClick } from '../../model/selection.ts'
import { selectionChanged, sortDirectionToggled } from '../../state.ts'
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
  const { selectedPaths } = state
  const [active, setActive] = useState<number | null>(null)
  const columns = useRef(1)
  const latest = useRef(images)
  latest.current = images

  const click = useCallback(
    (path: string, isRange: boolean) => {
      const position = latest.current.indexOf(path)
      setActive(position)
      dispatch(selectionChanged(selectionAfterClick(getState().selectedPaths, position, latest.current, isRange)))
    },
    [dispatch, getState],
  )

  function press(event: KeyboardEvent) {
    const steps: Partial<Record<string, number>> = {
      ArrowRight: 1,
      ArrowLeft: -1,
      ArrowDown: columns.current,
      ArrowUp: -columns.current,
      Home: -images.length,
      End: images.length,
    }
    const step = steps[event.key]
    if (step === undefined && event.key !== ' ') return
    event.preventDefault()
    const at = active ?? (step === undefined || step > 0 ? 0 : images.length - 1)
    const next = active === null || !step ? at : Math.min(Math.max(at + step, 0), images.length - 1)
    const path = images.idAt(next)
    if (path === undefined) return
    if (!step || event.shiftKey) click(path, event.shiftKey)
    else setActive(next)
  }

  const renderCell = (position: number, place: CellPlace) => {
    const image = images.at(position)!
    return (
      <IngestCell
        key={image.path}
        image={image}
        place={place}
        isActive={position === active}
        isSelected={selectedPaths.has(image.path)}
        onClick={click}
      />
    )
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the list in it has the keyboard
    <div
      className="ingest-gridview group absolute inset-0"
      onKeyDown={press}
      onClick={() => dispatch(selectionChanged(new Set()))}
    >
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

interface IngestCellProps {
  image: CardImage
  place: CellPlace
  isActive: boolean
  isSelected: boolean
  onClick: (path: string, isRange: boolean) => void
}

const IngestCell = memo(function IngestCell({ image, place, isActive, isSelected, onClick }: IngestCellProps) {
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
        onClick(path, event.shiftKey)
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
  const { state, images, chosen } = useIngest()
  const { dispatch, selectAll } = useSelectAll()
  const [intro, setIntro] = useIngestIntroState()
  useEffect(() => {
    if (intro !== 'pending') return
    const timer = setTimeout(setIntro, PULSES_AFTER_MS, 'active')
    return () => clearTimeout(timer)
  })
  const areAllSelected = chosen.length === images.length
  return (
    <div
      role="toolbar"
      className="flex min-h-12 shrink-0 flex-wrap items-center gap-3 border-cinderBlock border-y px-6 py-1"
    >
      <Button
        compact
        disabled={areAllSelected}
        data-testid={`all-images-selected-${areAllSelected}`}
        onClick={selectAll}
      >
        {t('ingest.imageSelection.selectAll')}
      </Button>
      <Button
        compact
        variant="secondary"
        disabled={!chosen.length}
        onClick={() => dispatch(selectionChanged(new Set()))}
      >
        {t('ingest.imageSelection.deselectAll')}
      </Button>
      <ToolbarDivider />
      <CountBadge selectedCount={chosen.length} totalCount={images.length} />
      {ingestArticle && (
        <HelpArticleButton url={ingestArticle} ping={intro === 'active'} callback={() => setIntro('inactive')} />
      )}
      <ToolbarDivider />
      <span className="text-12">{t('ingest.filename')}</span>
      <SortDirectionButton
        sortDirection={state.sortDirection}
        setSortDirection={() => dispatch(sortDirectionToggled())}
      />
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
