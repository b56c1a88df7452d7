import { useBusyProps } from './useBusyProps.ts'

/** A border over something that is busy. All of them pulse together. */
export function ProgressLoaderBorder() {
  return (
    <span
      {...useBusyProps()}
      className="ProgressLoaderBorder pointer-events-none absolute inset-0 animate-pulse rounded-[inherit] border-2 border-pukeko"
    />
  )
}
