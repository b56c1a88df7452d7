import type { ReactNode } from 'react'

/** Stays over the upper edge of the picture as long as something is not as it should be. */
export function ViewerNotice({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="rounded-[6px] bg-stealthBomber px-4 py-2 text-13 text-arcticFox dark:bg-kahu">
      {children}
    </p>
  )
}
