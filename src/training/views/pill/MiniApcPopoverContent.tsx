import { Button } from '../../../ui/buttons/Button.tsx'
import { CloseIcon, InfoIcon } from '../../../ui/icons/commonIcons.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ProgressBar } from '../../../ui/progress/ProgressBar.tsx'
import type { ApcStatus } from '../../automatic/status.ts'
import type { ApcProgressStep } from '../../model/progress.ts'

interface MiniApcPopoverContentProps {
  apcStatus: ApcStatus
  progressPercentage: number
  currentProgressStep: ApcProgressStep | null
  /** Whether the run waits for a missing drive. */
  isWaiting: boolean
  remainingTime: string
  onClose: () => void
  goToNewProfileTab: () => void
  onCancelTraining: () => void
  onTroubleshoot: () => void
}

/** Shows the progress of preset creation, or why it has stopped. */
export function MiniApcPopoverContent(props: MiniApcPopoverContentProps) {
  const { apcStatus, progressPercentage, currentProgressStep: step, onClose, goToNewProfileTab } = props
  const { t } = useTranslation()
  const kind =
    apcStatus === 'errorInsufficientImages'
      ? 'insufficientImages'
      : apcStatus === 'errorCouldNotCreatePresets'
        ? 'couldNotCreatePresets'
        : step === 'analyzing'
          ? 'scanning'
          : 'training'
  return (
    <div className="w-[532px] max-w-full px-5 pt-3 pb-5">
      <div className="flex justify-between">
        <button type="button" aria-label={t('profiles.new.automatic.tab')} onClick={goToNewProfileTab}>
          <InfoIcon />
        </button>
        <button type="button" aria-label={t('sidenav.close')} onClick={onClose}>
          <CloseIcon />
        </button>
      </div>
      <h2 className="mt-2 font-light text-26">
        <Message id={`miniApc.content.${kind}.title`} />
      </h2>
      <p className="mt-2 text-14 leading-5">
        {kind === 'couldNotCreatePresets' ? (
          <Message id="miniApc.content.couldNotCreatePresets.description" />
        ) : kind === 'insufficientImages' || props.isWaiting ? (
          <Message id="miniApc.content.insufficientImages.description" />
        ) : kind === 'scanning' ? (
          <Message id="miniApc.content.scanning.description" />
        ) : (
          <Message
            id="miniApc.content.training.description"
            values={{ timeRemaining: t({ id: 'miniApc.timeRemaining', values: { remaining: props.remainingTime } }) }}
          />
        )}
      </p>
      {apcStatus === 'progress' ? (
        <ProgressBar value={progressPercentage} className="mt-5 h-[6px]" />
      ) : (
        <div className="mt-5 flex justify-end gap-3">
          {kind === 'couldNotCreatePresets' && (
            <Button variant="secondary" className="h-9" minWidth={150} onClick={props.onCancelTraining}>
              <Message id="miniApc.content.button.cancelTraining" />
            </Button>
          )}
          <Button className="h-9" minWidth={150} onClick={props.onTroubleshoot}>
            <Message id="miniApc.content.button.troubleshoot" />
          </Button>
        </div>
      )}
    </div>
  )
}
