/*
 * Draws a small round question mark that hands its address to the host, which opens it, and can
 * pulse to be noticed.
 */
import { CircleQuestionMark } from 'lucide-react'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { useTranslation } from '../locales/useTranslation.ts'

interface HelpArticleButtonProps {
  url: string
  /** Draws attention to the button. */
  ping?: boolean
  /**
   * Runs right after the host was asked to open the link, without waiting for the page.
   */
  callback?: () => void
}

/** Opens an article of the help centre. */
export function HelpArticleButton({ url, ping, callback }: HelpArticleButtonProps) {
  // The icon has no text, so the translated label is what a screen reader announces.
  const { t } = useTranslation()
  const { openLink } = useUiHost()
  return (
    <button
      type="button"
      aria-label={t('toolbar.button.help.tooltip')}
      onClick={() => {
        openLink(url)
        callback?.()
      }}
      className={cn(
        'flex size-5 items-center justify-center rounded-full text-shadyLady transition-color hover:text-gumboot',
        'dark:text-tyranus dark:hover:text-arcticFox',
        ping && 'pulse-outline bg-pukeko text-white hover:text-white dark:text-white [--pulse-iterations:infinite]',
      )}
    >
      <CircleQuestionMark size={18} strokeWidth={1.5} />
    </button>
  )
}
