import type { AnimationEvent } from 'react'
import { useTranslation } from '../locales/useTranslation.ts'

/** For an element whose animation says that something is loading: it says so to screen readers too. */
export function useBusyProps() {
  const { t } = useTranslation()
  return {
    role: 'status',
    'aria-live': 'polite',
    'aria-busy': true,
    'aria-label': t('common.loading'),
    onAnimationStart: keepInStep,
  } as const
}

/** Animations of one period show the same moment all over the screen. */
export function keepInStep({ currentTarget }: AnimationEvent<HTMLElement>): void {
  for (const animation of currentTarget.getAnimations()) animation.startTime = 0
}
