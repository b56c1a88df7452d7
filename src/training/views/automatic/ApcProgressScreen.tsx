/*
 * Draws the progress card of an automatic run from the state that its parent passes in. The
 * current step decides the title, the description and whether the list of catalogs is shown.
 * Percentages are averaged or summed up over the created profiles elsewhere and turned into image
 * counts here. A missing folder takes the place of the step's description, because the training
 * waits until it is dealt with.
 */
import type { ReactNode } from 'react'
import { DarkScreenFrame } from '../../../ui/layout/sections.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { SteppedProgressCard } from '../../../ui/progress/SteppedProgressCard.tsx'
import { useCatalogsToCluster } from '../../automatic/clustering.ts'
import type { PresetType } from '../../events.ts'
import type { CatalogListEntry } from '../../model/catalogList.ts'
import {
  type ApcProgressStep,
  aggregateProfilesProgress,
  type ObservedProfile,
  remainingTimeOf,
} from '../../model/progress.ts'
import { MissingFolder } from '../MissingFolder.tsx'
import { ApcCatalogList } from './ApcCatalogList.tsx'

/**
 * The order counts: the position in this list gives the number of the current step, so 'uploading'
 * is step 3 of 4.
 */
const steps = ['analyzing', 'preprocessing', 'uploading', 'training'] as const
/**
 * The translations call the second step 'processing', so ids are built through this table and not
 * from the step itself.
 */
const names = {
  analyzing: 'analyzing',
  preprocessing: 'processing',
  uploading: 'uploading',
  training: 'training',
} as const
/**
 * Built once for the module, as the labels depend on no props. Each needs a key because they are
 * passed on as an array.
 */
const labels = steps.map(step => <Message key={step} id={`profiles.new.automatic.progressStep.${names[step]}`} />)

interface ApcProgressScreenProps {
  /**
   * Null means that no step has begun: the card then gets no title and the step number 0.
   */
  progressStep: ApcProgressStep | null
  progressPercentage: number
  createdProfiles: readonly ObservedProfile[]
  catalogs: readonly CatalogListEntry[]
  presetTypes?: readonly PresetType[]
  missingFolder?: string
  /**
   * Called from the link in the missing folder message.
   */
  onCreateManually: () => void
}

export function ApcProgressScreen(props: ApcProgressScreenProps) {
  const { progressStep, progressPercentage, createdProfiles, catalogs, presetTypes, missingFolder } = props
  const { totalAvailableImages: totalCount } = useCatalogsToCluster(presetTypes)
  const { aggregatePreprocessingProgress, aggregateUploadProgress } = aggregateProfilesProgress(createdProfiles)
  // Turns a percentage into whole images: 33 percent of 250 is 82.5, shown as 83. Without any
  // images the result is 0.
  const countAt = (percentage: number) => Math.round((totalCount * percentage) / 100)
  // Catalogs without images are left out, so the list shows its loading state until the first
  // catalog with images turns up.
  const found = catalogs.filter(({ availableImageCount }) => availableImageCount > 0)
  return (
    <DarkScreenFrame>
      <div className="pb-14">
        <SteppedProgressCard
          className="max-w-full"
          title={
            progressStep && (
              <StepTitle
                step={progressStep}
                totalCount={totalCount}
                numProcessed={countAt(aggregatePreprocessingProgress)}
                numUploaded={countAt(aggregateUploadProgress)}
              />
            )
          }
          description={
            missingFolder ? (
              <MissingFolder folder={missingFolder} onChooseOthers={props.onCreateManually} />
            ) : (
              progressStep && <StepDescription step={progressStep} remaining={remainingTimeOf(createdProfiles)} />
            )
          }
          progressPercentage={progressPercentage}
          currentStepOneBased={progressStep ? steps.indexOf(progressStep) + 1 : 0}
          steps={labels}
        >
          {progressStep === 'analyzing' && (
            <ApcCatalogList catalogs={found} isLoading={!found.length} presetTypes={presetTypes} />
          )}
        </SteppedProgressCard>
      </div>
    </DarkScreenFrame>
  )
}

interface StepTitleProps {
  step: ApcProgressStep
  totalCount: number
  numProcessed: number
  numUploaded: number
}

/**
 * Covers each step of the type, so no return is needed after the switch. The counts matter only
 * while images are processed or uploaded.
 */
function StepTitle({ step, totalCount, numProcessed, numUploaded }: StepTitleProps): ReactNode {
  switch (step) {
    case 'analyzing':
      return <Message id="profiles.new.automatic.progressStep.analyzing.title" />
    case 'preprocessing':
      return (
        <Message
          id="profiles.new.automatic.progressStep.processing.title"
          values={{ count: numProcessed, totalCount }}
        />
      )
    case 'uploading':
      return (
        <Message id="profiles.new.automatic.progressStep.uploading.title" values={{ count: numUploaded, totalCount }} />
      )
    // These values are fixed and do not follow the progress.
    case 'training':
      return (
        <Message
          id="profiles.new.automatic.progressStep.training.title"
          values={{ timeframe: 'lessThanTenMinutes', remainingMinutes: 1, remainingHours: 0 }}
        />
      )
  }
}

function StepDescription({ step, remaining }: { step: ApcProgressStep; remaining: string }): ReactNode {
  const { t } = useTranslation()
  // Worked out before the step is checked, because it becomes a part of the longer sentence in the
  // last return.
  const timeRemaining = t({ id: 'miniApc.timeRemaining', values: { remaining } })
  if (step === 'analyzing') return <Message id="profiles.new.automatic.progressStep.analyzing.description" />
  if (step === 'training') return <Message id="profiles.new.automatic.progressStep.training.description" />
  // Only 'preprocessing' and 'uploading' get this far. The first leads to the id
  // `profiles.new.automatic.progressStep.processing.description`.
  return <Message id={`profiles.new.automatic.progressStep.${names[step]}.description`} values={{ timeRemaining }} />
}
