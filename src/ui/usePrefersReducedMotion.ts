import { useReducedMotion } from 'motion/react'

/** Whether the system asks for less motion, read when the view is mounted. */
export const usePrefersReducedMotion = (): boolean => useReducedMotion() ?? false
