/*
 * Fills the page with a title, a description, one button and a picture below it, and hands the
 * button's click to `onAction`.
 */
import type { ReactNode } from 'react'
import { Button } from '../buttons/Button.tsx'

interface MessagePageProps {
  /**
   * Its font follows the window: 36 pixels in a width of 1000, and at most 38, from about 1056 on.
   */
  title: ReactNode
  description: ReactNode
  /** The label of the only button. */
  action: ReactNode
  /**
   * The button has `autoFocus`, so the keyboard can run this at once.
   */
  onAction: () => void
  picture: ReactNode
}

/** A whole page with a single message. */
export function MessagePage({ title, description, action, onAction, picture }: MessagePageProps) {
  return (
    <main className="flex h-full flex-col overflow-y-auto bg-white px-8 text-gumboot dark:bg-tui dark:text-arcticFox">
      <div className="m-auto flex flex-col items-center gap-6 py-6 text-center">
        <h1 className="text-balance font-light text-[min(38px,3.6vw)]">{title}</h1>
        <p className="max-w-[650px] font-medium text-14 leading-5">{description}</p>
        <Button autoFocus onClick={onAction}>
          {action}
        </Button>
        {picture}
      </div>
    </main>
  )
}
