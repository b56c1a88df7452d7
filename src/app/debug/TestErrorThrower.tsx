import { useEffect } from 'react'

/** Throws an error on purpose, to test the error page and the report. */
export function TestErrorThrower({ kind }: { kind: 'standard' | 'uncaught-promise' }) {
  useEffect(() => {
    if (kind === 'uncaught-promise')
      void Promise.reject(
        new Error(
          'Uncaught Promise error generated for testing purposes, expect to see it in the crash reports (if enabled)',
        ),
      )
  }, [kind])
  if (kind === 'standard')
    throw new Error('Error generated for testing purposes, expect to see it in the crash reports (if enabled)')
  return 'An uncaught promise error has been thrown, but this does not block rendering/show the error boundary page.'
}
