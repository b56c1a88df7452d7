import type { AnimationEvent } from 'react'
import { useTranslation } from '../locales/useTranslation.ts'

/** Returns attributes for an element whose animation means "loading", so that screen readers say it too. */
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

/** Starts animations of the same length at the same time, so that they move together all over the screen. */
export function keepInStep({ currentTarget }: AnimationEvent<HTMLElement>): void {
  for (const animation of currentTarget.getAnimations()) animation.startTime = 0
}
