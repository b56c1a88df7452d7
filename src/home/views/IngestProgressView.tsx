/*
 * Draws a full-window progress screen with a heading, an optional second heading and a bar. The
 * import type decides between two bars: one follows the real counts, the other runs on its own
 * timers and ignores them. Both are labelled by the main heading.
 */
import { type ReactNode, useEffect, useId, useState } from 'react'
import { percentOf } from '../../core/percentOf.ts'
import { ProgressBar } from '../../ui/progress/ProgressBar.tsx'
import { Spinner } from '../../ui/progress/Spinner.tsx'
import { ProgressStatusLine, type ProgressStatusLineProps } from './ProgressStatusLine.tsx'

/**
 * The fields of the status line are optional here, as the real bar sets missing counts to 0 and
 * leaves out the line if it has no text.
 */
interface IngestProgressViewProps extends Partial<ProgressStatusLineProps> {
  /** The heading. */
  content?: ReactNode
  footer?: ReactNode
  /** "fake" means that the real progress is unknown, and the bar fills at its usual pace. */
  importType: 'fake' | 'ingest' | 'reImport' | 'rescan'
  /** A new key restarts the bar. */
  progressBarKey?: string
}

/** Fills the window with the progress of an import. */
export function IngestProgressView({ content, footer, importType, ...progress }: IngestProgressViewProps) {
  // A generated id links the bar to the h1, so that assistive technology can name the bar by the
  // heading.
  const heading = useId()
  return (
    <main className="flex size-full animate-fade-in flex-col items-center justify-center gap-12 bg-arcticFox dark:bg-tui">
      <header className="flex flex-col items-center gap-4 px-8 text-center">
        <h1 id={heading} className="font-light text-26">
          {content}
        </h1>
        {footer && <h2 className="text-16">{footer}</h2>}
      </header>
      <div className="w-[34rem] max-w-[80%]">
        {importType === 'fake' ? (
          <FakeIngestProgressBar labelledBy={heading} />
        ) : (
          <IngestProgressBar {...progress} labelledBy={heading} />
        )}
      </div>
    </main>
  )
}

interface BarProps extends Partial<ProgressStatusLineProps> {
  progressBarKey?: string
  labelledBy: string
}

/**
 * The counts are passed again after the spread, so that missing ones reach the status line as 0
 * and not as undefined. The cancel handler and hideAssetCount travel in the spread itself.
 */
function IngestProgressBar(props: BarProps) {
  const { assetsProcessed = 0, totalAssetCount = 0, progressStatusContent, progressBarKey, labelledBy } = props
  return (
    <div className="flex flex-col gap-3">
      <ProgressBar
        key={progressBarKey}
        value={percentOf(assetsProcessed, totalAssetCount)}
        aria-labelledby={labelledBy}
        className="h-1.5"
      />
      {progressStatusContent && (
        <ProgressStatusLine
          {...props}
          assetsProcessed={assetsProcessed}
          totalAssetCount={totalAssetCount}
          progressStatusContent={progressStatusContent}
        />
      )}
    </div>
  )
}

/**
 * Percent added at each tick. From 0 to 100 takes 50 ticks of 20 ms, about 1000 ms in all.
 */
const STEP = 2
const STEP_MS = 20
/**
 * How long the bar stays full before the spinner appears, so it shows about two seconds after the
 * start.
 */
const FULL_FOR_MS = 1000

/** Fills up within a second. If the import takes longer, a spinner appears below. */
function FakeIngestProgressBar({ labelledBy }: { labelledBy: string }) {
  const [value, setValue] = useState(0)
  const [isLate, setLate] = useState(false)
  const isFull = value >= 100
  // Runs in two phases. The interval fills the bar, and since the effect depends on isFull rather
  // than on value, it isn't restarted at each step. On reaching 100 the cleanup stops the interval
  // and the wait for the spinner begins. Unmounting clears whichever timer is active.
  useEffect(() => {
    if (isFull) {
      // The last argument is handed to setLate when the time is up, so this calls setLate(true).
      const timer = setTimeout(setLate, FULL_FOR_MS, true)
      return () => clearTimeout(timer)
    }
    const timer = setInterval(() => setValue(before => Math.min(before + STEP, 100)), STEP_MS)
    return () => clearInterval(timer)
  }, [isFull])
  return (
    <div className="flex h-16 flex-col items-center gap-4">
      <ProgressBar value={value} aria-labelledby={labelledBy} className="h-1.5" />
      {isLate && <Spinner variant="circular" size={30} />}
    </div>
  )
}
