/*
 * Reports failed files after a shipment, with one alert each for the transfer, the program and the
 * edits. hasFailed decides whether an operation is reported, counts supplies the numbers for its
 * message, and Failed adds the file names below it. Reasons for the failures are not shown.
 */
import type { ReactNode } from 'react'
import { lastSegment } from '../../../core/fileNames.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { useUiHost } from '../../../ui/host.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import type { ShipOperation, ShipTransactionSnapshot } from '../../model/operations.ts'

/** Nothing that went wrong is left out. What a cancel left undone has not gone wrong. */
export function FailedOnes({ operationsByType }: ShipTransactionSnapshot) {
  const { t, formatNumber } = useTranslation()
  const { contactSupport } = useUiHost()
  const { copy, move, edit, ship: program } = operationsByType
  // If both a copy and a move exist, the copy is the one reported.
  const transfer = copy ?? move
  // Accepts undefined: the status test passes, but the missing result then makes it false. As a
  // type guard it also lets the callers use the operation without further checks.
  const hasFailed = (operation: ShipOperation | undefined): operation is ShipOperation =>
    operation?.status !== 'cancelled' && !!operation?.result?.failed.length
  const counts = ({ result, filesToProcess }: ShipOperation) => ({
    failedCount: formatNumber(result?.failed.length ?? 0),
    totalCount: formatNumber(filesToProcess?.length ?? 0),
  })
  return (
    <>
      {transfer && hasFailed(transfer) && (
        <Failed operation={transfer}>
          {t({
            id: 'ship.shipManager.shipProgress.postShip.success.description.failedTransfers',
            values: { ...counts(transfer), operation: transfer.type },
          })}
        </Failed>
      )}
      {program?.status === 'completed' && hasFailed(program) && (
        <Failed operation={program}>
          {t({
            id: 'ship.shipManager.shipProgress.postShip.success.description.failedSideFiles',
            values: counts(program),
          })}
        </Failed>
      )}
      {hasFailed(edit) && (
        <Failed operation={edit}>
          <Message
            id="ship.shipManager.shipProgress.postShip.success.description.failedEdits"
            values={{ ...counts(edit), link: text => <LinkButton onClick={contactSupport}>{text}</LinkButton> }}
          />
        </Failed>
      )}
    </>
  )
}

/** With their names, unless it is all of them. */
function Failed({
  operation: { result, filesToProcess },
  children,
}: {
  operation: ShipOperation
  children: ReactNode
}) {
  // With 2 of 5 files failed the names are listed; with 5 of 5 the message says enough. Without
  // filesToProcess the total is 0, so no names appear.
  const failed = result?.failed ?? []
  return (
    <div role="alert">
      <p>{children}</p>
      {failed.length < (filesToProcess?.length ?? 0) && (
        <p className="mt-1 max-h-20 select-text overflow-y-auto text-14 leading-5">
          {failed.map(({ path }) => lastSegment(path)).join(', ')}
        </p>
      )}
    </div>
  )
}
