import type { ReactNode } from 'react'

/** Stays at the top of a home page. */
export function PageToolbar({ LHS, RHS }: { LHS?: ReactNode; RHS?: ReactNode }) {
  return (
    <div className="sticky top-0 z-10 flex h-[50px] shrink-0 items-center border-cinderBlock border-b bg-arcticFox px-20 lg:px-30 xxl:px-44 dark:border-stealthBomber dark:bg-kahu">
      <div className="min-w-0 grow">{LHS}</div>
      <div className="flex shrink-0 items-center">{RHS}</div>
    </div>
  )
}
