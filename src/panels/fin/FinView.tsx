/*
 * Shows the closing page of a shoot with a row of statistics, and reports visits and numbers to
 * the analytics. FinView reads the project and the statistics from the store, hands the numbers to
 * FinViewStatistics for display and to useFinEvents for tracking. Boxes that would need a division
 * by zero are left out. The tracking relies on selectFinStatistics returning the same object while
 * nothing has changed.
 */
import { type ReactNode, useEffect } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { selectIsLightroomInstalled } from '../../ship/select.ts'
import { cn } from '../../ui/cn.ts'
import { FormattedNumberDisplay } from '../../ui/locales/FormattedNumberDisplay.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useFilmstripLayout } from '../../viewer/useFilmstripLayout.ts'
import { type FinStatistics, selectFinStatistics } from './finStatistics.ts'

/**
 * How long the statistics must stay unchanged, in milliseconds, before they are sent.
 */
const REST_MS = 500

/** The page after the last photograph: the progress of the work, and the next steps. */
export function FinView() {
  const projectId = useSelector(selectActiveProjectId)
  const statistics = useSelector(selectFinStatistics)
  const hasLightroom = useSelector(selectIsLightroomInstalled)
  const { filmstripOnBottom } = useFilmstripLayout()
  // Called before the early return below, because React needs the same hooks in the same order on
  // every render, with or without a project.
  useFinEvents(projectId ?? '', statistics)
  if (!projectId) return null
  return (
    <section
      data-testid="fin-view"
      className={cn(
        'from-photographs-on flex flex-col items-center justify-center overflow-auto bg-tui text-arcticFox',
        !filmstripOnBottom && 'bottom-0',
      )}
    >
      <div role="status" className="w-[680px] max-w-[75%] text-center">
        <h1 className="font-light text-26">
          <Message id="mainPanel.finView.title" />
        </h1>
        <p className="mt-3 mb-12 smh:mb-5 font-light text-38 leading-tight">
          <Message
            id={
              hasLightroom ? 'mainPanel.finView.description' : 'mainPanel.finView.description.withoutLightroomClassic'
            }
          />
        </p>
      </div>
      <dl className="mb-12 flex smh:mb-5 gap-2">
        <FinViewStatistics {...statistics} />
      </dl>
    </section>
  )
}

function FinViewStatistics(statistics: FinStatistics) {
  const { imagesCount, imagesViewedCount, imagesRatedCount, scenesCount, scenesRatedCount } = statistics
  // An empty shoot has no boxes at all, which also keeps the shares below from dividing by 0. The
  // scene boxes have their own check, since scenesCount is 0 while scenes are still being found.
  if (!imagesCount) return null
  return (
    <>
      <Share name="photosViewed" count={imagesViewedCount} of={imagesCount} />
      <Share name="photosRated" count={imagesRatedCount} of={imagesCount} />
      {scenesCount > 0 && (
        <>
          <FinViewStatBox name="avgImagesPerScene" value={average(imagesCount / scenesCount)} />
          <Share name="scenesRated" count={scenesRatedCount} of={scenesCount} />
        </>
      )}
      {statistics.averageFocusScore > 0 && (
        <FinViewStatBox name="avgFocusScore" value={average(statistics.averageFocusScore)} />
      )}
    </>
  )
}

/**
 * Always one decimal, so whole numbers line up with the others: 10 images in 3 scenes show as 3.3,
 * and 4 as 4.0 in English.
 */
const average = (value: number) => (
  <FormattedNumberDisplay value={value} minimumFractionDigits={1} maximumFractionDigits={1} />
)

/**
 * Shows a share as a percentage with the two counts below it: 50 of 200 gives 25% and "50 / 200".
 * The total must not be 0, and the callers check that.
 */
const Share = ({ name, count, of }: { name: StatisticName; count: number; of: number }) => (
  <FinViewStatBox
    name={name}
    value={<FormattedNumberDisplay value={count / of} style="percent" />}
    detail={
      <>
        <FormattedNumberDisplay value={count} /> / <FormattedNumberDisplay value={of} />
      </>
    }
  />
)

/**
 * Each name is the last part of a message id, so a new one needs a matching text under
 * mainPanel.finView.statistics.
 */
type StatisticName = 'photosViewed' | 'photosRated' | 'avgImagesPerScene' | 'scenesRated' | 'avgFocusScore'

/**
 * The detail line keeps a minimum height even when it is empty, so the large numbers stay level
 * across boxes with and without counts.
 */
const FinViewStatBox = ({ name, value, detail }: { name: StatisticName; value: ReactNode; detail?: ReactNode }) => (
  <div className="flex h-[131px] w-[145px] flex-col bg-kahu text-center md:w-[164px]">
    <dt className="flex h-10 shrink-0 items-center justify-center border-tui border-b px-1 font-medium text-14 leading-none">
      <Message id={`mainPanel.finView.statistics.${name}`} />
    </dt>
    <dd className="flex grow flex-col items-center justify-center tabular-nums">
      <span className="font-semibold text-26">{value}</span>
      <span className="min-h-[14px] text-11 text-robotFriend">{detail}</span>
    </dd>
  </div>
)

/** Sends the numbers only when they stay the same, because they change constantly during a scan. */
function useFinEvents(project_id: string, statistics: FinStatistics): void {
  // Depends on the project alone, so changing numbers don't look like a new visit. On a switch
  // from one project to another, the cleanup first reports the old id as left, then the new one is
  // reported as opened.
  useEffect(() => {
    track('fin_element_selected', { project_id })
    return () => track('fin_element_deselected', { project_id })
  }, [project_id])
  useEffect(() => {
    const { imagesCount, imagesViewedCount, imagesRatedCount, scenesCount, scenesRatedCount } = statistics
    const tell = () =>
      track('fin_view_data_received', {
        project_id,
        images_count: imagesCount,
        images_viewed_count: imagesViewedCount,
        images_rated_count: imagesRatedCount,
        scenes_count: scenesCount,
        scenes_rated_count: scenesRatedCount,
        average_focus_score: statistics.averageFocusScore,
      })
    // Each new statistics object clears the timer and starts it again. With changes at 0, 300 and
    // 600 ms, a single event goes out at 1100 ms with the last numbers. Leaving the page earlier
    // sends nothing.
    const timer = setTimeout(tell, REST_MS)
    return () => clearTimeout(timer)
  }, [project_id, statistics])
}
