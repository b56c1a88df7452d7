/*
 * Stacks a progress bar, a title, a description and optional content, with a row of steps across
 * the lower edge. `labelsOf` turns `steps` into a flat list, and `stepStatus` compares the place
 * of each label with `currentStepOneBased` to choose how `Step` draws it. The bar and the steps
 * are independent, so the caller has to keep the percentage and the current step in agreement.
 */
import { Children, Fragment, isValidElement, type ReactNode } from 'react'
import { cn } from '../cn.ts'
import { CheckIcon } from '../icons/CheckIcon.tsx'
import { DialogTitle } from '../modal/DialogTitle.tsx'
import { Spinner } from './Spinner.tsx'

interface SteppedProgressCardProps {
  title: ReactNode
  description: ReactNode
  /** From 0 to 100. */
  progressPercentage: number
  /**
   * Counts from 1. With 0, each step is still to come; with a number beyond the last step, each is
   * complete.
   */
  currentStepOneBased: number
  /** The labels of the steps, or an element that contains them. */
  steps: readonly ReactNode[] | ReactNode
  isDense?: boolean
  className?: string
  children?: ReactNode
}

/** Shows the progress of a long task on a dark background. */
export function SteppedProgressCard({
  title,
  description,
  progressPercentage,
  currentStepOneBased,
  steps,
  isDense,
  className,
  children,
}: SteppedProgressCardProps) {
  // The card has no lower border, because the lines between the steps draw it. The row is moved
  // down by half its height, which centres the circles on that edge.
  return (
    <div
      className={cn(
        'relative mx-auto w-[921px] border border-arcticFox border-b-0 pb-5 text-center text-arcticFox',
        className,
      )}
    >
      <div className="border-arcticFox border-b p-px">
        <div
          className={cn('max-w-full bg-arcticFox transition-all', isDense ? 'h-[6px]' : 'h-2')}
          style={{ width: `${progressPercentage}%` }}
        />
      </div>
      <DialogTitle className={cn('font-light', isDense ? 'mt-2 text-26' : 'mt-8 text-38')}>{title}</DialogTitle>
      <div className={cn('font-medium', isDense ? 'mt-1 mb-6 text-12' : 'mt-4 mb-8 text-14')}>{description}</div>
      {children}
      <div className="absolute inset-x-0 bottom-0 flex translate-y-1/2 items-center">
        <span className="h-px grow-3 bg-arcticFox" />
        {labelsOf(steps).map((label, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: steps keep their places
          <Fragment key={index}>
            {index > 0 && <span className="h-px grow bg-arcticFox/30" />}
            <Step label={label} status={stepStatus(index + 1, currentStepOneBased)} />
          </Fragment>
        ))}
        <span className="h-px grow-3 bg-arcticFox" />
      </div>
    </div>
  )
}

type StepStatus = 'complete' | 'current' | 'future'

function stepStatus(step: number, current: number): StepStatus {
  if (step === current) return 'current'
  return step < current ? 'complete' : 'future'
}

/**
 * The box has the 41 pixels of the edit spinner, so the row does not shift when the current step
 * moves on. The label is positioned absolutely and takes no room in the row.
 */
function Step({ label, status }: { label: ReactNode; status: StepStatus }) {
  return (
    <div className="relative flex size-[41px] shrink-0 items-center justify-center">
      {status === 'current' ? (
        <Spinner variant="edit" />
      ) : (
        <span
          className={cn(
            'flex size-full items-center justify-center rounded-full border',
            status === 'complete' ? 'border-arcticFox bg-arcticFox/30' : 'border-white opacity-30',
          )}
        >
          {status === 'complete' && <CheckIcon flavor="edit" />}
        </span>
      )}
      <span
        className={cn(
          'absolute top-full mt-7 whitespace-nowrap font-bold text-14 tracking-tight',
          status !== 'current' && 'opacity-30',
        )}
      >
        {label}
      </span>
    </div>
  )
}

/**
 * An element is opened by one level, because `Children.toArray` does not look into fragments. It
 * leaves out `null` and booleans, so a fragment with `a`, `false` and `b` gives two steps, and `b`
 * is the second.
 */
function labelsOf(steps: SteppedProgressCardProps['steps']): ReactNode[] {
  const labels = isValidElement<{ children?: ReactNode }>(steps) ? steps.props.children : (steps as ReactNode)
  return Children.toArray(labels)
}
