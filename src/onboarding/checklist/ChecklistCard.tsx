/*
 * Draws the checklist card from props alone: what is done, what is unfolded and whether to
 * celebrate are all decided by the caller, and clicks go back through the callbacks. An entry is a
 * line of the list and a task is something to complete; the keyboardNavigation entry holds two
 * tasks, the others one. Each task ends up in a TaskRow, so the check mark and the grey text work
 * alike everywhere. The card sits in LightThemeRoot, which is why its classes have no dark
 * variants.
 */
import { ArrowLeftRight, Check, ChevronDown, X } from 'lucide-react'
import * as m from 'motion/react-m'
import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ProgressBar } from '../../ui/progress/ProgressBar.tsx'
import { LightThemeRoot } from '../../ui/ThemeRoot.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { ChecklistKeys } from './ChecklistKeys.tsx'
import { ChecklistTaskCheckmark } from './ChecklistTaskCheckmark.tsx'
import { type ChecklistEntry, type ChecklistTask, type CompletionTimes, checklistTaskIds } from './tasks.ts'

interface ChecklistCardProps {
  /**
   * The order here is the order on the card.
   */
  entryIds: readonly ChecklistEntry[]
  /**
   * Holds a time for each completed task. A task without one is still open.
   */
  completedAt: CompletionTimes
  /**
   * Kept by the caller, so the card itself doesn't remember whether the rating keys are unfolded.
   */
  ratingsExpanded: boolean
  /** Whether all tasks are done. */
  isCelebrating: boolean
  onToggleRatingsExpanded: () => void
  onSwapArrowControls: () => void
  onClose: () => void
}

/** The list of things to try in the first shoot. */
export function ChecklistCard(props: ChecklistCardProps) {
  const { entryIds, completedAt, isCelebrating } = props
  // Progress counts tasks and not entries, because the two rows of keyboardNavigation are
  // completed separately. Counting the entries would give a total that doesn't match the check
  // marks.
  const tasks = checklistTaskIds(entryIds)
  const isDone = (task: ChecklistTask) => !!completedAt[task]
  return (
    <LightThemeRoot>
      <section
        data-testid="onboarding-checklist-panel"
        className="relative w-[300px] overflow-hidden rounded-md bg-white p-4 text-13 shadow-modal"
      >
        <ChecklistHeader completed={tasks.filter(isDone).length} total={tasks.length} onClose={props.onClose} />
        <ul className="mt-3 flex flex-col gap-3">
          {entryIds.map(entry => (
            <li key={entry} data-testid={`onboarding-checklist-task-${entry}`}>
              {entry === 'keyboardNavigation' && (
                <KeyboardNavigationTask isDone={isDone} onSwapArrowControls={props.onSwapArrowControls} />
              )}
              {entry === 'rateWithShortcut' && <RatingTask {...props} isDone={isDone(entry)} />}
              {(entry === 'zoomToKeySubject' || entry === 'shipAndEdit') && (
                <TaskRow task={entry} isDone={isDone(entry)}>
                  <Message
                    id={`onboardingChecklist.task.${entry}`}
                    values={{ keys: <ChecklistKeys of={[entry === 'shipAndEdit' ? 'ship' : 'toggle-zoom-to-face']} /> }}
                  />
                </TaskRow>
              )}
            </li>
          ))}
        </ul>
        {isCelebrating && <ChecklistCompletionBadge />}
      </section>
    </LightThemeRoot>
  )
}

/**
 * Turns the two counts into the bar and the sentence below it. For 2 of 5 the bar stands at 40 and
 * the text is inProgress; at 5 of 5 it is 100 and complete. An empty list gives 0 instead of
 * dividing by zero.
 */
function ChecklistHeader({ completed, total, onClose }: { completed: number; total: number; onClose: () => void }) {
  const { t } = useTranslation()
  // Zero is checked first, so 0 of 0 counts as notStarted, although completed is then equal to
  // total.
  const encouragement = !completed ? 'notStarted' : completed >= total ? 'complete' : 'inProgress'
  const title = t('onboardingChecklist.title')
  return (
    <>
      <div className="flex items-center justify-between">
        <h2 className="font-bold text-16">{title}</h2>
        <button
          type="button"
          data-testid="onboarding-checklist-close"
          aria-label={t('onboardingChecklist.button.tooltip.hide')}
          onClick={onClose}
          className="-mr-1 rounded-sm p-1 hover:bg-ballBearing"
        >
          <X size={16} strokeWidth={1.5} />
        </button>
      </div>
      <ProgressBar value={total ? (completed / total) * 100 : 0} aria-label={title} className="mt-3 h-[9px]" />
      <p role="status" className="mt-2 text-12 text-gumboot">
        <Message id="onboardingChecklist.progress" values={{ completed, total }} />{' '}
        <Message id={`onboardingChecklist.encouragement.${encouragement}`} />
      </p>
    </>
  )
}

/**
 * The text turns grey when the task is done but stays in place, so the list keeps its height. The
 * children may hold key symbols as well as text.
 */
function TaskRow({ task, isDone, children }: { task: ChecklistTask; isDone: boolean; children: ReactNode }) {
  return (
    <div
      data-testid={`onboarding-checklist-row-${task}`}
      data-complete={isDone}
      className="flex min-h-5 items-center gap-2"
    >
      <ChecklistTaskCheckmark isComplete={isDone} />
      <span className={cn('transition-colors duration-300 ease-out', isDone && 'text-shadyLady')}>{children}</span>
    </div>
  )
}

interface KeyboardNavigationTaskProps {
  /**
   * A function and not a boolean as in the other rows, because two tasks are looked up with it.
   */
  isDone: (task: ChecklistTask) => boolean
  onSwapArrowControls: () => void
}
/**
 * Both rows share one entry because the swap button beside them concerns the arrow keys of both.
 * The button only calls back; the keys themselves are changed by the caller.
 */
function KeyboardNavigationTask({ isDone, onSwapArrowControls }: KeyboardNavigationTaskProps) {
  const { t } = useTranslation()
  // Used twice: the button holds just an icon, so the tooltip text is also its name for screen
  // readers.
  const swap = t('onboardingChecklist.swapArrowControls.tooltip')
  return (
    <div className="flex items-center justify-between">
      <div className="flex flex-col gap-3">
        <TaskRow task="changePhoto" isDone={isDone('changePhoto')}>
          <Message id="onboardingChecklist.task.changePhoto" /> <ChecklistKeys of={['next-image', 'previous-image']} />
        </TaskRow>
        <TaskRow task="changeScene" isDone={isDone('changeScene')}>
          <Message id="onboardingChecklist.task.changeScene" /> <ChecklistKeys of={['previous-scene', 'next-scene']} />
        </TaskRow>
      </div>
      <Tooltip text={swap} orientation="left">
        <button
          type="button"
          data-testid="onboarding-checklist-swap-arrow-controls"
          aria-label={swap}
          onClick={onSwapArrowControls}
          className="flex size-7 items-center justify-center rounded-full border border-cinderBlock hover:bg-ballBearing"
        >
          <ArrowLeftRight size={14} strokeWidth={1.5} className="rotate-90" />
        </button>
      </Tooltip>
    </div>
  )
}

/**
 * Picks only what the row needs, though the card spreads all of its props into it. Here isDone is
 * the result for this one task.
 */
type RatingTaskProps = Pick<ChecklistCardProps, 'ratingsExpanded' | 'onToggleRatingsExpanded'> & { isDone: boolean }
/**
 * The whole row is the button, not just the arrow. The keys are placed after it and not inside, so
 * a click on them doesn't fold the list. Being done and being unfolded are independent: a
 * completed task can still be opened to look up the keys.
 */
function RatingTask({ ratingsExpanded, onToggleRatingsExpanded, isDone }: RatingTaskProps) {
  return (
    <>
      <button
        type="button"
        aria-expanded={ratingsExpanded}
        onClick={onToggleRatingsExpanded}
        className="flex w-full items-center justify-between text-left"
      >
        <TaskRow task="rateWithShortcut" isDone={isDone}>
          <Message id="onboardingChecklist.task.rateWithShortcut" />
        </TaskRow>
        <ChevronDown
          size={16}
          strokeWidth={1.5}
          className={cn('transition-transform', ratingsExpanded && 'rotate-180')}
        />
      </button>
      {ratingsExpanded && <ChecklistRatingKeys />}
    </>
  )
}

/**
 * The keys are command names that go to ChecklistKeys, and the values are the classes for their
 * symbols. The order written here is the order shown, since Object.entries follows it.
 */
const colors = {
  'rate-red': 'bg-voltorb text-white',
  'rate-yellow': 'bg-abra text-gumboot',
  'rate-green': 'bg-metapod text-white',
  'rate-blue': 'bg-gyarados text-white',
  'rate-purple': 'bg-rattata text-white',
}
/**
 * Gives the five command names from rate-1-star to rate-5-star.
 */
const stars = [1, 2, 3, 4, 5].map(star => `rate-${star}-star`)

/**
 * The stars share one ChecklistKeys because they look alike. Each colour needs its own, as
 * className is given once for all the commands in it; the two tag commands are split for the same
 * reason.
 */
const ChecklistRatingKeys = () => (
  <dl
    data-testid="onboarding-checklist-rating-keys"
    className="mt-2 ml-[26px] grid grid-cols-[auto_1fr] items-center gap-x-3 gap-y-2 text-12"
  >
    <dt>
      <Message id="onboardingChecklist.ratings.stars" />
    </dt>
    <dd>
      <ChecklistKeys of={stars} />
    </dd>
    <dt>
      <Message id="onboardingChecklist.ratings.colors" />
    </dt>
    <dd>
      {Object.entries(colors).map(([command, color]) => (
        <ChecklistKeys key={command} of={[command]} className={color} />
      ))}
    </dd>
    <dt>
      <Message id="onboardingChecklist.ratings.tags" />
    </dt>
    <dd>
      <ChecklistKeys of={['tag-image']} className="bg-tagged text-white" />
      <ChecklistKeys of={['reject-image']} className="bg-rejected text-white" />
    </dd>
  </dl>
)

/**
 * Lies over the whole card: the section is the positioned parent, and its hidden overflow cuts
 * this white layer to the rounded corners. The list stays rendered beneath, so the card keeps its
 * size. The circle starts a tenth of a second after the fade and springs from 0.4 to full size.
 * Components from motion/react-m animate only if a LazyMotion around them has loaded the features.
 */
const ChecklistCompletionBadge = () => (
  <m.div
    data-testid="onboarding-checklist-completion-badge"
    initial={{ opacity: 0 }}
    animate={{ opacity: 1 }}
    className="absolute inset-0 flex flex-col items-center justify-center gap-4 bg-white"
  >
    <m.span
      initial={{ scale: 0.4 }}
      animate={{ scale: 1 }}
      transition={{ type: 'spring', bounce: 0.4, duration: 0.5, delay: 0.1 }}
      className="flex size-14 items-center justify-center rounded-full bg-pukeko text-white"
    >
      <Check size={32} strokeWidth={2.5} aria-hidden />
    </m.span>
    <p className="font-bold text-16">
      <Message id="onboardingChecklist.encouragement.complete" />
    </p>
  </m.div>
)
