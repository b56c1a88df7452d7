/*
 * Lays out the side panel of the builder: filters while images are being added, the progress list,
 * a notice when too many images are selected, and the submit area below the scrolling part. The
 * route decides whether the progress is that of a new preset or of a trained one. The upper limit
 * is worked out here once and handed to the submit area, so the notice and the button switch at
 * the same count.
 */
import { useIsStyleModificationRoute } from '../../../../styles/routeStyle.ts'
import { BuilderSidePanel, PanelHeading } from '../../../../ui/layout/columns.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { Notice } from '../../../../ui/notices/Notice.tsx'
import type { BuilderActivity } from '../tabMemory.ts'
import { FileSettingsSection } from './FileSettingsSection.tsx'
import { ModifyStyleProgress, NewStyleProgress } from './progress.tsx'
import { RatingsFilterSection } from './RatingsFilterSection.tsx'
import { TrainSubmitArea } from './TrainSubmitArea.tsx'
import { MANUAL_TRAINING_MAX_IMAGES } from './useTraining.ts'

interface StyleBuilderSettingsPanelProps {
  totalSelected: number
  /** The number of selected images that the preset has already learned from. */
  learnedBefore: number
  activity: BuilderActivity
}

/** Offers the filters, the progress towards the next level, and the button that starts the training. */
export function StyleBuilderSettingsPanel(props: StyleBuilderSettingsPanelProps) {
  const { totalSelected, learnedBefore, activity } = props
  const isModification = useIsStyleModificationRoute()
  // Images already learned from don't use up the allowance. With 2,000 of them the limit is
  // 32,000: a selection of 32,000 can still be trained, while 32,001 shows the notice and disables
  // the button.
  const maxCount = MANUAL_TRAINING_MAX_IMAGES + learnedBefore
  const Progress = isModification ? ModifyStyleProgress : NewStyleProgress
  return (
    <BuilderSidePanel
      position="right"
      className="w-[290px] md:w-[320px] min-[1440px]:w-[330px]"
      header={<PanelHeading message={<Message id="profiles.new.builder.settingsPanel.heading" />} />}
    >
      <div className="min-h-0 grow overflow-y-auto border-cinderBlock border-t dark:border-white/10">
        {activity === 'add' && (
          <>
            <FileSettingsSection />
            <RatingsFilterSection />
          </>
        )}
        <Progress totalSelected={totalSelected} />
        {totalSelected > maxCount && (
          <Notice level="info" className="mx-6 mb-6">
            <Message id="profiles.new.builder.settingsPanel.maxImagesReached" values={{ maxCount }} />
          </Notice>
        )}
      </div>
      <TrainSubmitArea {...{ totalSelected, maxCount, activity }} />
    </BuilderSidePanel>
  )
}
