/*
 * Draws the checklist that tells the photographer how far a preset has come. A new preset is
 * measured directly against the three remembered minimums, while for a trained one the level, the
 * next level and the missing count come from the level model. Both variants build their rows from
 * the same frame and row components, which own the dots, the connecting lines and the anchor of
 * the tour's third step. Level names in the texts are wrapped in tooltips by a shared helper.
 */
import type { ReactNode } from 'react'
import {
  masterProfileMinImages,
  standardProfileMinImages,
  starterProfileMinImages,
} from '../../../../styles/remembered.ts'
import { cn } from '../../../../ui/cn.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../../ui/tooltips/Tooltip.tsx'
import { type StyleLevel, styleLevelInfo } from '../../../model/levels.ts'
import { BuilderTourStep } from '../tour/builderTour.tsx'

/**
 * A function rather than a constant, so the remembered values are read at each render and not once
 * when the module loads.
 */
const minimums = () => ({
  starter: starterProfileMinImages.get(),
  standard: standardProfileMinImages.get(),
  master: masterProfileMinImages.get(),
})

interface StyleProgressProps {
  totalSelected: number
}

/** Shows how far the selection is from each level of a new preset. */
export function NewStyleProgress({ totalSelected: count }: StyleProgressProps) {
  const { starter, standard, master } = minimums()
  // Decides the shape of the whole list: below the starter minimum, step 2 is one pending row with
  // the missing count. From the minimum on, it is complete and opens a nested list of levels, and
  // step 3 becomes the pending one.
  const isEnough = count >= starter
  // Say the minimums are 100, 300 and 900. With 60 images, step 2 asks for 40 more. With 250,
  // starter is ready, standard is pending with 50 missing, and master is greyed out with 650
  // missing. With 300, standard is complete and master becomes pending with 600 missing. The
  // master row relies on the standard minimum not being above the master one, since it tests for
  // master first.
  return (
    <ProgressFrame header={<Message id="profiles.new.builder.settingsPanel.progress.header" />}>
      <ProgressStepRow status="complete">
        <Message id="profiles.new.builder.settingsPanel.progress.step1" />
      </ProgressStepRow>
      {isEnough ? (
        <ProgressStepRow status="complete">
          <Message id="profiles.new.builder.settingsPanel.progress.step2.complete" values={{ count: starter }} />
          <ol className="mt-2 rounded-sm border border-cinderBlock px-3 pt-3 dark:border-white/10">
            <ProgressStepRow isCompact status="complete">
              <Message
                id="profiles.new.builder.settingsPanel.progress.step2.starterReady"
                values={levelValues('starter')}
              />
            </ProgressStepRow>
            <ProgressStepRow isCompact status={count >= standard ? 'complete' : 'pending'}>
              {count >= standard ? (
                <Message
                  id="profiles.new.builder.settingsPanel.progress.step2.standardReady"
                  values={levelValues('standard')}
                />
              ) : (
                <Message
                  id="profiles.new.builder.settingsPanel.progress.step2.standardInProgress"
                  values={{ ...levelValues('standard'), count: standard - count }}
                />
              )}
            </ProgressStepRow>
            <ProgressStepRow
              isCompact
              line="none"
              status={count >= master ? 'complete' : count >= standard ? 'pending' : 'incomplete'}
            >
              {count >= master ? (
                <Message
                  id="profiles.new.builder.settingsPanel.progress.step2.masterReady"
                  values={levelValues('master')}
                />
              ) : (
                <Message
                  id="profiles.new.builder.settingsPanel.progress.step2.masterInProgress"
                  values={{ ...levelValues('master'), count: master - count }}
                />
              )}
            </ProgressStepRow>
          </ol>
        </ProgressStepRow>
      ) : (
        <ProgressStepRow status="pending">
          <Message
            id="profiles.new.builder.settingsPanel.progress.step2.inProgress"
            values={{ count: starter - count }}
          />
        </ProgressStepRow>
      )}
      <ProgressStepRow status={isEnough ? 'pending' : 'incomplete'}>
        <Message id="profiles.new.builder.settingsPanel.progress.step3" />
      </ProgressStepRow>
      <ProgressStepRow status="incomplete" line="dashed">
        <Message id="profiles.new.builder.settingsPanel.progress.step4" />
      </ProgressStepRow>
      <ProgressStepRow status="fake" line="none">
        <Message id="profiles.new.builder.settingsPanel.progress.step5" />
      </ProgressStepRow>
    </ProgressFrame>
  )
}

/** Shows how far a trained preset is from its next level. */
export function ModifyStyleProgress({ totalSelected }: StyleProgressProps) {
  const { t } = useTranslation()
  // The first three rows are complete whatever the result; just the last one depends on it. When
  // there is no next level, that row switches to the closing message, and the missing count is not
  // used.
  const { level, minImagesAdded, next, countToLevelUp } = styleLevelInfo(totalSelected, minimums())
  return (
    <ProgressFrame header={<Message id="profiles.modify.builder.settingsPanel.progress.header" />}>
      <ProgressStepRow status="complete">
        <Message id="profiles.modify.builder.settingsPanel.progress.step1" />
      </ProgressStepRow>
      <ProgressStepRow status="complete">
        <Message id="profiles.modify.builder.settingsPanel.progress.step2" values={{ count: minImagesAdded }} />
      </ProgressStepRow>
      <ProgressStepRow status="complete">
        <Message
          id="profiles.modify.builder.settingsPanel.progress.step3"
          values={{ level: t(`profiles.level.${level}`) }}
        />
      </ProgressStepRow>
      <ProgressStepRow status="pending" line="none">
        {next ? (
          <Message
            id="profiles.modify.builder.settingsPanel.progress.step4.inProgress"
            values={{ ...levelValues(next), count: countToLevelUp, level: t(`profiles.level.${next}`) }}
          />
        ) : (
          <Message id="profiles.modify.builder.settingsPanel.progress.step4.complete" />
        )}
      </ProgressStepRow>
    </ProgressFrame>
  )
}

/** Shows a tooltip that explains the name of a level. */
const levelValues = (level: StyleLevel) => ({
  // A function instead of a string: it receives the piece of the message that names the level and
  // returns it underlined, inside the tooltip for that level. Callers spread the result and add
  // their own values, such as the count, beside it.
  tooltipText: (text: ReactNode) => (
    <Tooltip
      orientation="left"
      className="inline-flex"
      contentContainerClassName="max-w-[240px]!"
      text={<Message id={`profiles.level.${level}.tooltip`} />}
    >
      <span className="underline">{text}</span>
    </Tooltip>
  ),
})

/**
 * The children go straight into an ordered list, so they should be rows that render list items.
 */
const ProgressFrame = ({ header, children }: { header: ReactNode; children: ReactNode }) => (
  <section className="relative px-6 pt-4 pb-4">
    <BuilderTourStep step={3} />
    <h3 className="mb-4 font-semibold text-13">{header}</h3>
    <ol>{children}</ol>
  </section>
)

/**
 * The status sets the dot and the text colour: "incomplete" and "fake" both grey out the text, but
 * "fake" also hides the dot.
 */
type StepStatus = 'complete' | 'pending' | 'incomplete' | 'fake'
/**
 * Typed as a record over the statuses, so a new status does not compile until it has a dot. The
 * transparent border of "fake" keeps the dot's space, which leaves its text aligned with the other
 * rows.
 */
const dots: Record<StepStatus, string> = {
  complete: 'border-pukeko bg-pukeko',
  pending: 'border-pukeko',
  incomplete: 'border-cinderBlock bg-cinderBlock dark:border-tyranus dark:bg-tyranus',
  fake: 'border-transparent',
}
/**
 * The keys double as the allowed values of the row's line property. The last row of a list takes
 * "none", because there is no dot below to connect to.
 */
const lines = { solid: 'border-l', dashed: 'border-l border-dashed', none: '' }

interface ProgressStepRowProps {
  status: StepStatus
  /** The line to the next row. */
  line?: keyof typeof lines
  isCompact?: boolean
  children: ReactNode
}

/**
 * The line is positioned inside the row and runs down to its bottom edge. The space between rows
 * must therefore stay padding: as a margin it would lie outside the row and leave a gap in the
 * line. The left offset of 5px puts the line under the middle of the 11px dot.
 */
const ProgressStepRow = ({ status, line = 'solid', isCompact, children }: ProgressStepRowProps) => (
  <li className={cn('relative flex gap-3', isCompact ? 'pb-3 text-11 leading-4' : 'pb-5 text-13 leading-4')}>
    <span
      aria-hidden
      className={cn('absolute top-4 bottom-0 left-[5px] border-cinderBlock dark:border-tyranus', lines[line])}
    />
    <span aria-hidden className={cn('mt-[2px] size-[11px] shrink-0 rounded-full border', dots[status])} />
    <div
      className={cn(
        'min-w-0 grow',
        (status === 'incomplete' || status === 'fake') && 'text-shadyLady dark:text-tyranus',
      )}
    >
      {children}
    </div>
  </li>
)
