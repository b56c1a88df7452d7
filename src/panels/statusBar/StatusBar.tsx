import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { selectFinElementSelected } from '../../images/select.ts'
import { cn } from '../../ui/cn.ts'
import { useFilmstripLayout } from '../../viewer/useFilmstripLayout.ts'
import { ActiveImageRatingBar } from '../../viewer/views/ActiveImageRatingBar.tsx'

interface StatusBarProps {
  /** The position in the shoot. */
  counts: ReactNode
  /** The selection. */
  selection: ReactNode
  /** More about the photograph. Only shown beside the large picture, which has space for it. */
  details?: ReactNode
}

/** The thin bar below the photographs. If space is tight, the rating is the last to go. */
export function StatusBar({ counts, selection, details }: StatusBarProps) {
  const { imagesView, filmstripVisibleOnLeft } = useFilmstripLayout()
  const isAtEnd = useSelector(selectFinElementSelected)
  const hasImages = useSelector(selectHasVisibleImages)
  return (
    // without a photograph the bar is hidden but keeps its space, because the large picture is drawn for the rest
    <footer className={cn('@container h-[26px] shrink-0 text-12', (isAtEnd || !hasImages) && 'invisible')}>
      {imagesView === 'loupe' ? (
        <div className={cn('flex h-full justify-end', !filmstripVisibleOnLeft && 'bg-ballBearing dark:bg-plagueis')}>
          <div className="flex w-[max(520px,50%+43px)] max-w-full items-center justify-between gap-4 rounded-l-full bg-caspar pr-4 pl-2 dark:bg-tui">
            <ActiveImageRatingBar centered={false} colorRatingExpansionDirection="right" />
            <div className="flex min-w-0 items-center gap-4">
              {details}
              {selection}
              {/* The photograph's name needs the space more than the counts of its scene. */}
              <div className="@max-[500px]:hidden shrink-1000 *:justify-end @max-[1200px]:[&_[data-minor]]:hidden">
                {counts}
              </div>
            </div>
          </div>
        </div>
      ) : (
        <div className="grid h-full @min-[381px]:grid-cols-[1fr_150px] @min-[601px]:grid-cols-[1fr_150px_1fr] items-center justify-center border-cinderBlock border-t bg-caspar px-4 dark:border-satansHeart dark:bg-plagueis">
          <div className="@max-[380px]:hidden min-w-0 overflow-hidden">{counts}</div>
          <div className="@max-[150px]:hidden">
            <ActiveImageRatingBar />
          </div>
          <div className="@max-[600px]:hidden flex min-w-0 justify-end">{selection}</div>
        </div>
      )}
    </footer>
  )
}
