/*
 * Centres a logo or picture, a heading and the content in one column that fades in from 20 pixels
 * above, with the host's theme choice in the bottom right corner.
 */
import * as m from 'motion/react-m'
import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { Logo } from '../pictures/Logo.tsx'

interface FullPageLayoutProps {
  heading?: ReactNode
  /** True shows the standard logo. */
  headerImage?: ReactNode
  /**
   * Goes to the column, after its own classes, and not to the background that scrolls.
   */
  className?: string
  children?: ReactNode
}

/** One column in the middle of the window, for screens that come before the application itself. */
export function FullPageLayout({ heading, headerImage, className, children }: FullPageLayoutProps) {
  const { ThemeChoice } = useUiHost()
  // The column is centred by auto margins. They shrink to zero when it is higher than the window,
  // so its top can still be reached by scrolling.
  return (
    <div className="flex h-full flex-col overflow-y-auto bg-white px-8 text-gumboot dark:bg-tui dark:text-arcticFox">
      <m.main
        initial={{ opacity: 0, y: -20 }}
        animate={{ opacity: 1, y: 0 }}
        className={cn(
          'm-auto flex w-1/2 min-w-96 flex-col items-center py-12 text-center xl:w-5/12 xxl:w-1/3',
          className,
        )}
      >
        {headerImage === true ? <Logo /> : headerImage}
        {heading && <h1 className="whitespace-nowrap font-light text-[min(38px,3.6vw)]">{heading}</h1>}
        {children}
      </m.main>
      <div className="fixed right-6 bottom-6">
        <ThemeChoice />
      </div>
    </div>
  )
}
