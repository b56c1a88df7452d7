/*
 * Renders the row of text under a progress bar, with a loader, the current step and, if it is
 * known, the count. Its props type also serves the progress view, which passes these values down.
 */
import type { ReactNode } from 'react'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { ProgressLoader } from '../../ui/progress/ProgressLoader.tsx'

export interface ProgressStatusLineProps {
  assetsProcessed: number
  totalAssetCount: number
  progressStatusContent: ReactNode
  hideAssetCount?: boolean
  onCancelClick?: () => void
}

/** The line below a progress bar: the current step, the count, and a button to cancel. */
export function ProgressStatusLine(props: ProgressStatusLineProps) {
  const { assetsProcessed, totalAssetCount, progressStatusContent, hideAssetCount, onCancelClick } = props
  // The count appears once both numbers are above 0: 0 of 40 shows none, 1 of 40 does. The double
  // negation matters, because React would print a bare 0 but prints nothing for false.
  const hasCount = !hideAssetCount && !!assetsProcessed && !!totalAssetCount
  // Without a cancel handler, a second loader takes the button's place at the right.
  return (
    <div className="flex w-full items-center justify-between gap-4 text-12">
      <span className="flex min-w-0 items-center gap-2">
        <ProgressLoader />
        <span>{progressStatusContent}</span>
        {hasCount && (
          <span className="tabular-nums">
            <Message
              id="newProject.progress.status.assetCount"
              values={{ processed: assetsProcessed, total: totalAssetCount }}
            />
          </span>
        )}
      </span>
      {onCancelClick ? (
        <LinkButton data-testid="cancel-in-progress" onClick={onCancelClick}>
          <Message id="newProject.progress.status.cancel" />
        </LinkButton>
      ) : (
        <ProgressLoader />
      )}
    </div>
  )
}
