/*
 * Shows the toolbar above the photographs, with buttons to select all or none, the count, an
 * optional help button and the sort direction. The selection and sorting live in the ingest state,
 * and the toolbar only reads them and triggers changes. It also moves the intro forward: pending
 * becomes active after a delay, which makes the help button ping, and using that button makes it
 * inactive.
 */
import { useEffect, useEffectEvent } from 'react'
import { helpArticles } from '../../../guidance/helpLinks.tsx'
import { Button } from '../../../ui/buttons/Button.tsx'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { SortDirectionButton } from '../../../ui/buttons/SortDirectionButton.tsx'
import { ToolbarDivider } from '../../../ui/buttons/ToolbarDivider.tsx'
import { CheckCircleGlyph } from '../../../ui/icons/selectionGlyphs.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { useIngestIntroState } from '../../intro/ingestIntro.ts'
import { toggleSortDirection } from '../../state.ts'
import { useIngest } from '../../useIngest.tsx'
import { useSelectAll } from './useSelectAll.ts'

const PULSES_AFTER_MS = 10_000

/** Shows how many photographs will be copied, and sorts them. */
export function GridToolbar() {
  const { t } = useTranslation()
  const { state, dispatch, images, chosenCount } = useIngest()
  const { selectAll, unselectAllImages } = useSelectAll()
  const [intro, setIntro] = useIngestIntroState()
  // Reads the latest setter without being a dependency of the effect, so a new setter does not
  // restart the timer.
  const pulse = useEffectEvent(() => setIntro('active'))
  useEffect(() => {
    // Only a pending intro starts the timer. The cleanup stops it if the toolbar is removed or the
    // intro changes first.
    if (intro !== 'pending') return
    const timer = setTimeout(() => pulse(), PULSES_AFTER_MS) // runs even if the selection changes in the meantime
    return () => clearTimeout(timer)
  }, [intro])
  // With no photographs, 0 equals 0 and this is true, so the button to select all is disabled. The
  // one to deselect is disabled as well, because the count is 0.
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
      <Button compact variant="secondary" disabled={!chosenCount} onClick={unselectAllImages}>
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
          setSortDirection={() => dispatch(toggleSortDirection())}
        />
      </span>
    </div>
  )
}

function CountBadge({ selectedCount, totalCount }: { selectedCount: number; totalCount: number }) {
  const { t, formatNumber } = useTranslation()
  // One text serves as both the tooltip and the label, so screen readers get a full phrase instead
  // of two numbers with a slash. The status role lets them announce changes.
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
