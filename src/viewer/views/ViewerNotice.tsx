import type { ReactNode } from 'react'

/**
 * A notice over the picture while something is wrong. Put it into an element with the role "status", so that screen
 * readers read it.
 */
export function ViewerNotice({ children }: { children: ReactNode }) {
  return <p className="rounded-[6px] bg-stealthBomber px-4 py-2 text-13 text-arcticFox dark:bg-kahu">{children}</p>
}
