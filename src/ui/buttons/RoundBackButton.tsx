/*
 * Draws a round arrow button that takes the app's history back by one step and then tells the
 * caller which path was left. It is disabled when the history has nothing to go back to.
 */
import type { ButtonHTMLAttributes } from 'react'
import { appHistory } from '../../core/appHistory.ts'
import { cn } from '../cn.ts'
import { BackArrowIcon } from '../icons/commonIcons.tsx'
import { useTranslation } from '../locales/useTranslation.ts'

const variants = {
  default: 'border-cinderBlock hover:border-stealthBomber dark:border-white/10 dark:hover:border-arcticFox',
  white: 'border-white/50 text-white hover:border-white',
  pukeko: 'border-pukeko text-pukeko hover:bg-puweto dark:hover:bg-white/10',
}

interface RoundBackButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  variant?: keyof typeof variants
  outlined?: boolean
  /** Called after going back, with the path that was left. */
  onBack?: (pathname: string) => void
}

/** A button at the top left of its container that goes back one step. */
export function RoundBackButton({
  variant = 'default',
  outlined = true,
  onBack,
  className,
  ...props
}: RoundBackButtonProps) {
  const { t } = useTranslation()
  // The path is read before the step, as the snapshot may name another page afterwards.
  const goBack = () => {
    const { pathname } = appHistory.getSnapshot()
    appHistory.go(-1)
    onBack?.(pathname)
  }
  // `onClick` follows the spread, so one passed by a caller has no effect; `onBack` is the place
  // for extra work. `disabled` precedes it and can be replaced.
  return (
    <button
      type="button"
      aria-label={t('common.back')}
      disabled={!appHistory.canGoBack}
      {...props}
      onClick={goBack}
      className={cn(
        'absolute top-6 left-6 flex size-12 items-center justify-center rounded-full transition-colors disabled:opacity-30',
        variants[variant],
        outlined && 'border',
        className,
      )}
    >
      <BackArrowIcon />
    </button>
  )
}
