import { useDelayedTrue } from '../useDelayedTrue.ts'
import { Spinner } from './Spinner.tsx'

/**
 * A spinner in the middle of its container. It appears only if loading takes a while, because most things are ready
 * sooner.
 */
export function LateSpinner({ testId }: { testId?: string }) {
  return (
    useDelayedTrue() && (
      <span data-testid={testId} className="flex size-full items-center justify-center">
        <Spinner variant="loading" />
      </span>
    )
  )
}
