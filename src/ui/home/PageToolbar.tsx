import type { ReactNode } from 'react'

/** The padding at the sides of a home page. Even a narrow window has room for two cards. */
export const homePagePadding = 'px-12 sm:px-20 lg:px-30 xxl:px-44'

/** A toolbar that stays at the top of a home page. */
export function PageToolbar({ LHS, RHS }: { LHS?: ReactNode; RHS?: ReactNode }) {
  return (
    <div
      className={`sticky top-0 z-10 flex h-[50px] shrink-0 items-center border-cinderBlock border-b bg-arcticFox dark:border-stealthBomber dark:bg-kahu ${homePagePadding}`}
    >
      <div className="min-w-0 grow">{LHS}</div>
      <div className="flex shrink-0 items-center">{RHS}</div>
    </div>
  )
}
