/*
 * Draws the title band of a home page with the same side padding as the toolbar, so their contents
 * line up.
 */
import type { ReactNode } from 'react'
import { homePagePadding } from './PageToolbar.tsx'

/** The title of a home page. */
export function PageHeader({ text }: { text: ReactNode }) {
  return (
    <header data-testid="project-page-header" className={`bg-arcticFox pt-12 pb-7 dark:bg-kahu ${homePagePadding}`}>
      <h1 className="font-light text-38 leading-tight">{text}</h1>
    </header>
  )
}
