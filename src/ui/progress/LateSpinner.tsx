import { useDelayedTrue } from '../useDelayedTrue.ts'
import { Spinner } from './Spinner.tsx'

/** In the middle of its place, once something takes a while: most is there sooner. */
export function LateSpinner({ testId }: { testId?: string }) {
  return (
    useDelayedTrue() && (
      <span data-testid={testId} className="flex size-full items-center justify-center">
        <Spinner variant="loading" />
      </span>
    )
  )
}
