import type { ReactNode } from 'react'

/** Lies over the picture as long as something is not as it should be, in a place that screen readers listen to. */
export function ViewerNotice({ children }: { children: ReactNode }) {
  return <p className="rounded-[6px] bg-stealthBomber px-4 py-2 text-13 text-arcticFox dark:bg-kahu">{children}</p>
}
