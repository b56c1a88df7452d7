/*
 * Draws the question with its two buttons and a thin bar for the countdown, without any state of
 * its own. Pointer and focus events are passed up as pause and resume, so the parent owns both the
 * timer and the answer. The exit animation needs an AnimatePresence around the card, and the m
 * component needs motion's features to be loaded by a LazyMotion above it.
 */
import type { LucideIcon } from 'lucide-react'
import * as m from 'motion/react-m'
import { Button } from '../../../ui/buttons/Button.tsx'
import { Message } from '../../../ui/locales/Message.tsx'

/**
 * Links the dialog to the text of the question, which becomes its accessible name.
 */
const shootTypePromptQuestionId = 'shoot-type-prompt-question'

interface ShootTypePromptCardProps {
  label: string
  icon: LucideIcon
  /** How much of the countdown has passed, from 0 to 1. */
  progress: number
  onYes: () => void
  onNo: () => void
  /**
   * Called when the pointer or the focus enters. React's focus events bubble, so moving from one
   * button to the other calls onResume and then onPause.
   */
  onPause: () => void
  onResume: () => void
}

/** A question on top of the photograph that closes by itself. */
export function ShootTypePromptCard(props: ShootTypePromptCardProps) {
  const { label, icon: Icon, progress, onYes, onNo, onPause, onResume } = props
  // Used for both entering and leaving: the card rises by 16 pixels while it fades in and sinks
  // again while it fades out.
  const away = { opacity: 0, y: 16 }
  // The outer box has no size and marks just a point at half the width, above the bottom edge. The
  // card grows upwards from it and is moved left by half its own width. That shift is given as x,
  // not as a CSS transform, because motion builds the transform itself from x and y.
  return (
    <div className="pointer-events-auto absolute bottom-8 left-1/2 z-30 size-0">
      <m.div
        role="dialog"
        aria-labelledby={shootTypePromptQuestionId}
        aria-live="polite"
        data-testid="shoot-type-prompt"
        style={{ x: '-50%' }}
        initial={away}
        animate={{ opacity: 1, y: 0 }}
        exit={away}
        transition={{ duration: 0.2 }}
        onMouseDown={event => event.preventDefault()} // keeps the keyboard focus on the photographs
        onPointerEnter={onPause}
        onPointerLeave={onResume}
        onFocus={onPause}
        onBlur={onResume}
        className="absolute bottom-0 flex w-max items-center gap-4 overflow-hidden rounded-sm bg-tui px-4 py-3 text-arcticFox shadow-help"
      >
        <span id={shootTypePromptQuestionId} className="whitespace-nowrap text-14">
          <Message
            id="shootTypeDetection.prompt.question"
            values={{
              shootType: label,
              // The icon is a value of the message, so a translation can place it anywhere in its
              // sentence.
              icon: () => <Icon size={16} strokeWidth={1.5} className="inline align-[-3px]" aria-hidden />,
            }}
          />
        </span>
        <span className="flex gap-2">
          <Button variant="pukeko" compact className="w-20" onClick={onYes}>
            <Message id="common.yes" />
          </Button>
          <Button variant="caspar" compact className="w-20" onClick={onNo}>
            <Message id="common.no" />
          </Button>
        </span>
        <div
          aria-hidden
          className="absolute inset-x-0 bottom-0 h-[2px] origin-left bg-pukeko"
          style={{ transform: `scaleX(${progress})` }}
        />
      </m.div>
    </div>
  )
}
