import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import { CloseIcon } from '../../ui/icons/commonIcons.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

interface TourStepCardProps {
  children: ReactNode
  /** The number of the step, starting at 1. */
  step: number
  maxStep: number
  /** The theme of the bubble around it. Any but the usual one sets its own colour. */
  theme?: string
  /** Gives the keyboard to the button for the next step. Don't use it where keys belong to the photographs. */
  takesFocus?: boolean
  onNext: () => void
  onBack: () => void
  onClose: () => void
  /** Called at the end of the last step. */
  onComplete: () => void
}

/** Shows one step of a tour, with buttons to the others. */
export function TourStepCard({
  children,
  step,
  maxStep,
  theme = 'tui',
  takesFocus,
  onNext,
  onBack,
  onClose,
  onComplete,
}: TourStepCardProps) {
  const { t } = useTranslation()
  const muted = theme === 'tui' && 'text-tyranus dark:text-piwakawaka'
  const isLast = step === maxStep
  return (
    <div className="relative w-[217px]">
      <button
        type="button"
        aria-label={t('sidenav.close')}
        onClick={onClose}
        className={cn('absolute -top-2 -right-2 p-1 hover:text-arcticFox', muted)}
      >
        <CloseIcon />
      </button>
      <div role="status" className="flex flex-col gap-2 pr-4 font-semibold leading-[1.6]">
        {children}
      </div>
      <div className="mt-4 flex items-center gap-2">
        <span className={cn('mr-auto text-12', muted)}>
          <Message id="prompts.tourButtons.stepOfSteps" values={{ step, maxSteps: maxStep }} />
        </span>
        {step > 1 && (
          <TourButton onClick={onBack}>
            <Message id="prompts.tourButtons.back" />
          </TourButton>
        )}
        <TourButton isMain autoFocus={takesFocus} onClick={isLast ? onComplete : onNext}>
          <Message id={isLast ? 'prompts.tourButtons.finish' : 'prompts.tourButtons.next'} />
        </TourButton>
      </div>
    </div>
  )
}

const TourButton = ({
  isMain,
  ...button
}: {
  isMain?: boolean
  autoFocus?: boolean
  onClick: () => void
  children: ReactNode
}) => (
  <button
    type="button"
    {...button}
    className={cn(
      'flex h-8 min-w-[72px] items-center justify-center rounded-sm px-2 font-extrabold text-11 uppercase',
      isMain ? 'bg-pukeko text-arcticFox dark:bg-arcticFox dark:text-takahe' : 'hover:bg-white/10',
    )}
  />
)
