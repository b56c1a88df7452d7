import { useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { selectQuorrinReady } from '../../clients/engine/ready.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { Spinner } from '../../ui/progress/Spinner.tsx'

/** Shown until the first screen is known. */
export function StartupSplash() {
  useStartupMilestones()
  return (
    <div className="grid h-full place-items-center bg-arcticFox dark:bg-tui" data-testid="startup-splash">
      <Spinner variant="circular" size={50} />
      <span aria-hidden="true" className="absolute opacity-0">
        {/* Loads the font. */}
        Orvelle
      </span>
    </div>
  )
}

/** Reports how long each part of the start takes. */
function useStartupMilestones(): void {
  const shownAt = useRef(0)
  const reached = useRef(new Set<string>())
  const milestones = {
    projects: useSelector((state: RootState) => Object.keys(state.projects.projects).length > 0),
    accounts: useSelector((state: RootState) => !!state.account.accounts?.length),
    quorrin_ready: useSelector(selectQuorrinReady),
  }
  useEffect(() => {
    shownAt.current = Date.now()
    trackAnalyticsEvent({ topic: 'startup_spinner_shown' })
    return () =>
      trackAnalyticsEvent({
        topic: 'startup_spinner_completed',
        data: { ms_since_shown: Date.now() - shownAt.current },
      })
  }, [])
  useEffect(() => {
    for (const [action_completed, isReached] of Object.entries(milestones)) {
      if (!isReached || reached.current.has(action_completed)) continue
      reached.current.add(action_completed)
      const data = { action_completed, ms_since_shown: Date.now() - shownAt.current }
      trackAnalyticsEvent({ topic: 'startup_spinner_progress', data })
    }
  })
}
