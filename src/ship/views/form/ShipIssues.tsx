/*
 * Gathers what could go wrong with a shipment and shows it as notices. useShipIssues feeds the
 * form, the project state and the latest shipment to collectShipIssues, and its result comes back
 * to ShipIssueList as a prop. The list leaves out dismissed warnings, and IssueText finds the
 * words for each status. Dismissals are kept in a store per status, outside React state.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectEffectiveFilters } from '../../../filters/activeFilters.ts'
import { helpLinkTags } from '../../../guidance/helpLinks.tsx'
import {
  selectActiveProjectId,
  selectIsActiveProjectComplete,
  selectIsActiveProjectMetadataRead,
} from '../../../projects/select.ts'
import { selectMetadataProgress } from '../../../projects/workflows/progress.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Notice } from '../../../ui/notices/Notice.tsx'
import { useShipTransactionSnapshot } from '../../manager.ts'
import { collectShipIssues, isFilteredByResult, type ShipIssue } from '../../model/issues.ts'
import { editingProgramLabel } from '../../model/programs.ts'
import { shipWarningStore } from '../../remembered.ts'
import { selectProjectStillShipping } from '../../select.ts'
import { useShipForm } from './useShipForm.ts'

/** Returns the current issues, errors first. */
export function useShipIssues(): readonly ShipIssue[] {
  const { values, data } = useShipForm()
  const lastShip = useShipTransactionSnapshot()
  const otherShip = useOtherShip()
  const isAssessed = useSelector(selectIsActiveProjectComplete)
  const isScanned = useSelector(selectIsActiveProjectMetadataRead)
  // The selector yields a boolean, so a change of the filters causes a render here only if the
  // answer changes.
  const isViewFilteredByResult = useSelector((state: RootState) => isFilteredByResult(selectEffectiveFilters(state)))
  // Without an earlier shipment lastShip is empty, and the double negation turns the missing
  // result into false.
  return collectShipIssues(values, {
    isEditToggledOn: data.isEditToggledOn,
    imageCount: data.images.length,
    rawCount: data.rawCount,
    toShipCount: data.toShipCount,
    previouslyShippedImageCount: data.previouslyShippedImageCount,
    isOtherShipUnderWay: !!otherShip,
    hasCaptureOneFailed: !!lastShip?.operations.some(({ error }) => error?.type === 'capture-one-failure'),
    isAssessed,
    isScanned,
    isViewFilteredByResult,
  })
}

/**
 * Used both to detect the issue and to name the project in its text, so both follow the same rule.
 * An empty id stands in when no project is active.
 */
function useOtherShip() {
  const ship = useShipTransactionSnapshot()
  return useSelector((state: RootState) => selectProjectStillShipping(state, ship, selectActiveProjectId(state) ?? ''))
}

/** Lists problems that the photographer should know about before shipping. */
export function ShipIssueList({ issues }: { issues: readonly ShipIssue[] }) {
  // The component does not subscribe to the warning stores. Raising this counter forces a render
  // that reads them again; its value is not used.
  const [, redraw] = useState(0)
  // Compares with false exactly, so a warning without a stored answer is shown. Issues that cannot
  // be dismissed ignore the store altogether.
  const shown = issues.filter(({ status, dismissable }) => !dismissable || shipWarningStore(status).get() !== false)
  if (!shown.length) return null
  return (
    <div className="flex max-h-[min(13rem,22vh)] shrink-0 flex-col gap-2 overflow-y-auto border-ballBearing border-t px-6 py-4 smh:py-2 dark:border-white/10">
      {shown.map(issue => (
        <Notice
          key={issue.status}
          data-testid={`shipping-troubleshooting-${issue.status}`}
          level={issue.type}
          theme={issue.status === 'edit-is-lightroom-only' ? 'edit' : undefined}
          isDismissible={issue.dismissable}
          onDismiss={() => {
            // The store is looked up by status alone, so the dismissal covers this kind of warning
            // and not just the present notice. It must be written before the redraw that reads it.
            shipWarningStore(issue.status).set(false)
            redraw(count => count + 1)
          }}
        >
          <IssueText status={issue.status} />
        </Notice>
      ))}
    </div>
  )
}

/**
 * Statuses whose text needs values or links have a case of their own; the rest go through
 * plainTexts.
 */
function IssueText({ status }: Pick<ShipIssue, 'status'>) {
  const { t, formatNumber } = useTranslation()
  const { values, data } = useShipForm()
  const { timeRemaining } = useSelector(selectMetadataProgress)
  const otherShip = useOtherShip()
  switch (status) {
    case 'other-ship-under-way':
      // The shipment may end between collecting the issues and rendering the text, hence the empty
      // name as a fallback.
      return t({ id: 'ship.shipTroubleshooting.otherShipUnderWay', values: { projectName: otherShip?.name ?? '' } })
    case 'capture-one-failure':
      return <Message id="ship.shipTroubleshooting.captureOne" values={helpLinkTags} />
    case 'already-imported':
      return (
        <Message
          id="ship.shipTroubleshooting.alreadyImported"
          values={{
            ...helpLinkTags,
            selectedImagesToShipCount: formatNumber(data.images.length),
            existingImageCount: formatNumber(data.previouslyShippedImageCount),
          }}
        />
      )
    case 'tagged-rejected':
      return (
        <Message
          id="ship.shipTroubleshooting.taggedRejected"
          values={{ ...helpLinkTags, editingProgramName: editingProgramLabel(values.program.shipTo, t) ?? false }}
        />
      )
    case 'scanning-in-progress':
      // An unknown estimate is passed as the word 'null' rather than left out, so the message has
      // a value in both cases.
      return (
        <Message
          id="ship.shipTroubleshooting.scanningInProgress"
          values={{ timeRemaining: timeRemaining ? String(t(timeRemaining)) : 'null' }}
        />
      )
    default:
      // The cases above narrow the type of status to what is left. A new status with neither a
      // case nor an entry in plainTexts is therefore reported by the type checker.
      return t(plainTexts[status])
  }
}

const plainTexts = {
  'first-pass-in-progress': 'ship.shipTroubleshooting.firstPassInProgress',
  'edit-is-lightroom-only': 'ship.shipTroubleshooting.editWarning',
  'no-corrections-in-lightroom-cc': 'ship.shipTroubleshooting.noCorrectionsInLightroomCC',
  'edit-all-non-raw': 'ship.shipTroubleshooting.editAllNonRaw',
  'edit-partial-non-raw': 'ship.shipTroubleshooting.editPartialNonRaw',
  'profile-training': 'ship.shipTroubleshooting.profileTraining',
} as const
