import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

export interface FilterButtonProps extends ComponentProps<'button'> {
  icon: ReactNode
  /** Whether something is selected. */
  isActive: boolean
  isOpen: boolean
  /** How much of the data for this filter the engine has found, in percent. */
  percentComplete?: number
  tooltip?: ReactNode
}

/** The button that opens the menu of a filter, and shows what is selected. */
export function FilterMenuButton({
  icon,
  isActive,
  isOpen,
  percentComplete = 100,
  tooltip,
  children,
  ...props
}: FilterButtonProps) {
  const { t } = useTranslation()
  const isLoading = percentComplete < 100
  return (
    <Tooltip text={tooltip} disabled={isOpen} hideOnClick>
      <button
        type="button"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        {...props}
        className={cn(
          'relative flex h-9 shrink-0 items-center gap-2 overflow-clip rounded-3 border px-2 text-12',
          'bg-arcticFox hover:bg-white dark:bg-kahu dark:hover:bg-white/10',
          isActive || isOpen ? 'text-stealthBomber dark:text-arcticFox' : 'text-gumboot dark:text-cinderBlock',
          (isActive || isOpen) && !isLoading
            ? 'border-stealthBomber dark:border-arcticFox'
            : 'border-cinderBlock dark:border-gumboot',
        )}
      >
        {isLoading && (
          <span
            role="progressbar"
            aria-label={t('common.loading')}
            aria-valuenow={percentComplete}
            aria-valuemin={0}
            aria-valuemax={100}
            style={{ width: `${Math.min(Math.max(percentComplete, 10), 100)}%` }}
            className="absolute inset-y-0 left-0 bg-ballBearing transition-[width] duration-500 dark:bg-white/10"
          />
        )}
        <span className="relative flex items-center gap-2">
          {icon}
          <span className="max-w-[180px] truncate">{children}</span>
          <svg width="6" height="4" viewBox="0 0 6 4" fill="currentColor" aria-hidden="true">
            <path d="M0 0h6L3 4z" />
          </svg>
        </span>
      </button>
    </Tooltip>
  )
}
