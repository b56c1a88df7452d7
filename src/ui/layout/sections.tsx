/*
 * Draws a small heading in capitals, a translated badge, and a dark layer whose centred content
 * can scroll.
 */
import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { useTranslation } from '../locales/useTranslation.ts'

export function SectionLabel({ children }: { children: ReactNode }) {
  return (
    <div className="mb-2 font-extrabold text-10 text-shadyLady uppercase tracking-widest dark:text-tyranus">
      {children}
    </div>
  )
}

export function BetaBadge({ className }: { className?: string }) {
  // The capitals come from the badge's class, so the translation need not contain them.
  const { t } = useTranslation()
  return (
    <span
      className={cn(
        'inline-flex items-center rounded-full bg-pukeko px-[6px] py-[2px] font-bold text-8 text-popokotea uppercase',
        className,
      )}
    >
      {t('common.badge.beta')}
    </span>
  )
}

/** Covers its parent and centres its content. Content that is higher than the window can be scrolled. */
export function DarkScreenFrame({ children }: { children: ReactNode }) {
  // `absolute inset-0` refers to the nearest positioned ancestor, so the parent needs a position
  // of its own. Auto margins centre low content and become zero for high content, whose top would
  // otherwise be out of reach.
  return (
    <div className="absolute inset-0 flex flex-col overflow-y-auto bg-tui px-8 text-arcticFox">
      <div className="m-auto flex max-w-full flex-col items-center py-10 text-center">{children}</div>
    </div>
  )
}
