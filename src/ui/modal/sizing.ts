/*
 * Chooses the box of a dialog from its type: its size, its classes and how it and its overlay
 * move. A few types have a fixed look of their own. The rest, and a missing type, share limits
 * that leave the size to the content.
 */
import type { MotionProps } from 'motion/react'
import type { CSSProperties } from 'react'
import type { ModalType } from './requests.ts'

interface ModalSizing {
  style: CSSProperties
  className?: string
  modalMotionProps?: MotionProps
  overlayMotionProps?: MotionProps
}

const growSlightly: MotionProps = {
  initial: { scale: 0.985 },
  animate: { scale: 1 },
  transition: { type: 'tween', ease: 'easeInOut', duration: 0.2 },
}
const wholeWindow = { width: '100vw', height: '100vh' }

const surveyMode: ModalSizing = {
  style: {
    position: 'absolute',
    top: 14,
    width: 'calc(100vw - 40px)',
    height: 'calc(100vh - 54px)',
  },
  className: 'overflow-hidden bg-white shadow-modal',
  modalMotionProps: growSlightly,
}
/**
 * The smaller of two widths wins, so that the height fits too. In a window of 1600 by 800, 746 *
 * 16 / 9 gives about 1326 instead of 1560, and the height becomes 746.
 */
const video: ModalSizing = {
  style: {
    width: 'min(100vw - 40px, (100vh - 54px) * 16 / 9)',
    aspectRatio: '16 / 9',
  },
  className: 'overflow-hidden bg-satansHeart shadow-modal',
  modalMotionProps: growSlightly,
}
/**
 * The overlay has the same opacity at each stage, so it neither fades in nor out.
 */
const zenMode: ModalSizing = {
  style: wholeWindow,
  overlayMotionProps: { initial: { opacity: 1 }, animate: { opacity: 1 }, exit: { opacity: 1 } },
}
const others: ModalSizing = {
  style: { maxWidth: 'calc(100vw - 70px)', maxHeight: 'calc(100vh - 70px)' },
  className: 'shadow-modal',
}

export function modalSizing(type: ModalType | undefined): ModalSizing {
  if (type === 'survey-mode') return surveyMode
  if (type === 'edit-opt-out-video') return video
  if (type === 'zen-mode') return zenMode
  if (type === 'ship' || type === 'auto-rate') return { style: wholeWindow }
  return others
}
