/*
 * Renders a coloured banner with an icon, a text and, if wanted, a close button. One table holds
 * the classes of each look, and the component picks a row by theme or level and spreads its parts
 * over the frame, the body and the icon. It keeps no state, so the parent decides how long the
 * banner stays.
 */
import { Info, X } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { WarningCircleIcon } from '../icons/WarningCircleIcon.tsx'
import { useTranslation } from '../locales/useTranslation.ts'

const noticeVariants = {
  info: {
    frame: 'border-squirtle bg-[#eff6ff] text-squirtle dark:bg-squirtle/10',
    body: 'border-squirtle/12',
    icon: 'text-squirtle',
  },
  error: {
    frame: 'border-voltorb bg-[#fef2f2] text-voltorb dark:bg-voltorb/10',
    body: 'border-voltorb/12',
    icon: 'text-voltorb',
  },
  warning: {
    frame: 'border-jolteon bg-jolteon/7 text-stealthBomber dark:text-arcticFox',
    body: 'border-jolteon/12',
    icon: 'text-jolteon',
  },
  edit: { frame: 'border-ekans bg-ekans/7 text-ekans', body: 'border-ekans/12', icon: 'text-ekans' },
}

interface NoticeProps extends ComponentProps<'div'> {
  level?: 'info' | 'error' | 'warning'
  /** Sets the colours instead of `level`. */
  theme?: 'edit'
  /**
   * Takes the place of the children unless it is null or undefined. An empty string still replaces
   * them.
   */
  message?: ReactNode
  isDismissible?: boolean
  /**
   * Called by the close button, which is there only with `isDismissible`. The banner does not hide
   * itself.
   */
  onDismiss?: () => void
}

/** A banner inside a page or a dialog. */
export function Notice({
  level,
  theme,
  message,
  children,
  isDismissible,
  onDismiss,
  className,
  ...props
}: NoticeProps) {
  const { t } = useTranslation()
  // The theme wins over the level, and without either the colours are those of info.
  const look = noticeVariants[theme ?? level ?? 'info']
  // The mark is dark only on the warning colours. A theme replaces these, so the mark is then
  // white even at the warning level.
  const mark = level === 'warning' && !theme ? 'fill-stealthBomber' : 'fill-white'
  return (
    <div {...props} className={cn('rounded-sm border-l-4 text-14 leading-5', look.frame, className)}>
      <div className={cn('flex items-center rounded-r-sm border border-l-0 p-4', look.body)}>
        <span className={cn('flex shrink-0', look.icon)}>
          {level === 'info' ? (
            <Info size={20} strokeWidth={1.5} />
          ) : (
            <WarningCircleIcon circleClassName="fill-current" markClassName={mark} />
          )}
        </span>
        <div className="ml-3 grow">{message ?? children}</div>
        {isDismissible && (
          <button
            type="button"
            aria-label={t('sidenav.close')}
            onClick={onDismiss}
            className={cn(
              'flex size-6 shrink-0 cursor-pointer items-center justify-center rounded-sm transition-bg duration-250',
              'hover:bg-black/5 dark:hover:bg-white/10',
              look.icon,
            )}
          >
            <X size={16} strokeWidth={1.5} />
          </button>
        )}
      </div>
    </div>
  )
}
