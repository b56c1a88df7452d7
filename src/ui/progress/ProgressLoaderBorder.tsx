import { useBusyProps } from './useBusyProps.ts'

/** Laid over what is busy. All on screen pulse together. */
export function ProgressLoaderBorder() {
  return (
    <span
      {...useBusyProps()}
      className="ProgressLoaderBorder pointer-events-none absolute inset-0 animate-pulse rounded-[inherit] border-2 border-pukeko"
    />
  )
}
