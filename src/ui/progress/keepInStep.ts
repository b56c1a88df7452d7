import type { AnimationEvent } from 'react'

/** For `onAnimationStart`: animations of one period then show the same moment all over the screen. */
export function keepInStep({ currentTarget }: AnimationEvent<HTMLElement>): void {
  for (const animation of currentTarget.getAnimations()) animation.startTime = 0
}
