/*
 * Shows how many images are selected and offers the button that submits them. The count is
 * compared with a remembered minimum and with the limit passed in by the panel, and the result
 * sets the background, the button's look and whether it is enabled. The submission itself and its
 * loading state come from the training hook, so this component keeps no state of its own.
 */
import { ImageIcon } from 'lucide-react'
import { starterProfileMinImages } from '../../../../styles/remembered.ts'
import { useIsStyleModificationRoute } from '../../../../styles/routeStyle.ts'
import { Button } from '../../../../ui/buttons/Button.tsx'
import { cn } from '../../../../ui/cn.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { toast } from '../../../../ui/toasts/toast.ts'
import type { BuilderActivity } from '../tabMemory.ts'
import { BuilderTourStep } from '../tour/builderTour.tsx'
import { useTraining } from './useTraining.ts'

interface TrainSubmitAreaProps {
  totalSelected: number
  maxCount: number
  activity: BuilderActivity
}

/** Starts the training. The button stands out once enough images are selected. */
export function TrainSubmitArea({ totalSelected, maxCount, activity }: TrainSubmitAreaProps) {
  const isModifying = useIsStyleModificationRoute()
  const { submitTraining, isSubmitting } = useTraining(totalSelected, activity)
  const minimum = starterProfileMinImages.get()
  // Both bounds are inclusive. With a minimum of 100 and a limit of 30,000, the counts 100 and
  // 30,000 can be trained, but 99 and 30,001 cannot.
  const canTrain = totalSelected >= minimum && totalSelected <= maxCount
  // Sits on the wrapper around the button, so a click on the enabled button bubbles up to it as
  // well. The guard keeps the toast away then, and also when the count is above the limit, which
  // the panel's own notice covers.
  const explain = () => {
    if (totalSelected >= minimum) return
    toast.info(
      { messageId: 'profiles.new.builder.settingsPanel.submit.toast', values: { count: minimum, isModifying } },
      { duration: 5000 },
    )
  }
  return (
    <div
      className={cn(
        'relative flex shrink-0 flex-col gap-3 px-6 py-5 text-arcticFox',
        canTrain ? 'bg-rainbow' : 'bg-tui',
      )}
    >
      <BuilderTourStep step={4} />
      <p role="status" className="flex items-center gap-2 text-13">
        <ImageIcon size={16} strokeWidth={1.5} aria-hidden className="shrink-0" />
        <span>
          <AddedText count={totalSelected} isModifying={isModifying} addMore={totalSelected <= minimum} />
        </span>
      </p>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: explains why the button is disabled */}
      <div onClick={explain}>
        <Button
          variant={canTrain ? 'edit-primary' : 'dark'}
          disabled={!canTrain}
          loading={isSubmitting}
          disablePadding
          className="w-full"
          onClick={submitTraining}
        >
          <Message
            id={
              isModifying
                ? 'profiles.new.builder.settingsPanel.submit.button.modify'
                : 'profiles.new.builder.settingsPanel.submit.button'
            }
          />
        </Button>
      </div>
    </div>
  )
}

interface AddedTextProps {
  count: number
  isModifying: boolean
  addMore: boolean
}

function AddedText({ count, isModifying, addMore }: AddedTextProps) {
  // Zero has a message of its own, so the counted messages below receive at least 1.
  if (!count) return <Message id="profiles.new.builder.settingsPanel.submit.noImagesAdded" />
  const addedCount = count
  return isModifying ? (
    <Message id="profiles.new.builder.settingsPanel.submit.numImagesAdded.modify" values={{ addedCount }} />
  ) : (
    <Message id="profiles.new.builder.settingsPanel.submit.numImagesAdded" values={{ addedCount, addMore }} />
  )
}
