import { type KeyboardEvent, useCallback, useRef, useState } from 'react'
import { isClickBeside } from '../../../ui/keys/press.ts'
import { BuilderMainPanel, PanelHeading } from '../../../ui/layout/columns.tsx'
import { type CellPlace, VirtualImageGrid } from '../../../ui/lists/VirtualImageGrid.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ingestIntroIllustrations } from '../../intro/ingestIntro.ts'
import { marksAfterClick, type SortedImages } from '../../model/selection.ts'
import { marksChanged } from '../../state.ts'
import { useIngest } from '../../useIngest.tsx'
import { GridToolbar } from './GridToolbar.tsx'
import { cellId, IngestCell } from './IngestCell.tsx'
import { useIngestRoute } from './route.ts'
import { useSelectAll } from './useSelectAll.ts'

const THUMBNAIL_WIDTH = 250

/** The photographs of all chosen folders. A click selects or deselects one. */
export function IngestImageGrid() {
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
  const { unselectAllImages } = useSelectAll()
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
    <div
      className="ingest-gridview group absolute inset-0"
      onKeyDown={press}
      onClick={event => isClickBeside(event) && unselectAllImages()}
    >
      <VirtualImageGrid
        items={images}
        activeImageIndex={active}
        activeCellId={active === null ? undefined : cellId(active)}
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

/** Returns the new position of the photograph with the keyboard focus after the order has changed. */
function placeNow({ images, position }: { images: SortedImages; position: number }, now: SortedImages): number | null {
  const place = images === now ? position : now.indexOf(images.idAt(position)!)
  return place < 0 ? null : place
}
