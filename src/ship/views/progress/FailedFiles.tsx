/*
 * Explains after a shipment which photographs failed, with a separate message for each operation.
 * FailedFiles picks the operations that were not cancelled, FailedInOperation splits their
 * failures by reason and words them, and Failed adds the file names. Operations without failures
 * render nothing.
 */
import type { ReactNode } from 'react'
import { lastPathSegment } from '../../../core/fileNames.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { useUiHost } from '../../../ui/host.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import type { FailedFile, ShipOperation, ShipTransactionSnapshot } from '../../model/operations.ts'

const description = 'ship.shipManager.shipProgress.postShip.success.description'

/** Lists every photograph that failed. Those that a cancellation left undone have not failed. */
export function FailedFiles({ operationsByType: { copy, move, edit, ship } }: ShipTransactionSnapshot) {
  // Comes from the ship operation if there is one, otherwise from the move. Zero and undefined
  // both hide the paragraph.
  const besideOnly = (ship ?? move)?.result?.meta?.besideOnly
  return (
    <>
      {[copy ?? move, ship, edit].map(
        operation =>
          operation && operation.status !== 'cancelled' && <FailedInOperation key={operation.type} {...operation} />,
      )}
      {!!besideOnly && (
        <p>
          <Message id={`${description}.besideOnly`} values={{ count: besideOnly }} />
        </p>
      )}
    </>
  )
}

/**
 * filesToProcess may be absent; the total then reads 0.
 */
function FailedInOperation({ type, result, filesToProcess = [] }: ShipOperation) {
  const { t, formatNumber } = useTranslation()
  const { contactSupport } = useUiHost()
  const failed = result?.failed ?? []
  const isUnrated = ({ reason }: FailedFile) => reason === 'unrated'
  // Unrated files get their own message, so they must not count among the others. If 3 of 10 files
  // failed and 1 of them is unrated, the messages say 2 of 10 and 1 of 10.
  const [left, unrated] = [failed.filter(file => !isUnrated(file)), failed.filter(isUnrated)]
  const countsOf = (files: readonly FailedFile[]) => ({
    failedCount: formatNumber(files.length),
    totalCount: formatNumber(filesToProcess.length),
  })
  // A set, so that a reason shared by many files is given once. Failures without a reason add
  // nothing.
  const reasons = new Set(left.flatMap(({ reason }) => reason ?? []))
  return (
    <>
      {left.length > 0 && (
        <Failed files={left} areAll={left.length === filesToProcess.length}>
          {type === 'edit' ? (
            <Message
              id={`${description}.failedEdits`}
              values={{ ...countsOf(left), link: text => <LinkButton onClick={contactSupport}>{text}</LinkButton> }}
            />
          ) : (
            t({ id: `${description}.failedTransfers`, values: { ...countsOf(left), operation: type } })
          )}
          {Array.from(
            reasons,
            reason => ` ${t({ id: 'ship.shipManager.shipProgress.postShip.failedBecause', values: { reason } })}`,
          )}
        </Failed>
      )}
      {unrated.length > 0 && (
        <Failed files={unrated} areAll={unrated.length === filesToProcess.length}>
          {t({ id: `${description}.failedSideFiles`, values: countsOf(unrated) })}
        </Failed>
      )}
    </>
  )
}

/** Lists the names of the files, unless all of them failed. */
function Failed({ files, areAll, children }: { files: readonly FailedFile[]; areAll: boolean; children: ReactNode }) {
  // The names are left out when one group covers the whole operation. If 10 of 10 files failed but
  // are split 6 to 4 between the two groups, neither covers it and both list their names.
  return (
    <div role="alert">
      <p>{children}</p>
      {!areAll && (
        <p className="mt-1 max-h-20 select-text overflow-y-auto text-14 leading-5">
          {files.map(({ path }) => lastPathSegment(path)).join(', ')}
        </p>
      )}
    </div>
  )
}
