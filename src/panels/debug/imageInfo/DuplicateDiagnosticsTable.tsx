/*
 * Lists the comparisons of a photograph with its neighbours and shows the details of one of them
 * below the table. The table holds the id of the expanded row, and the detail holds the selected
 * level. The order of the levels and their outcomes come from `diagnostics.ts`. As the detail is
 * keyed by the row's id, expanding another row starts it afresh.
 */
import { useState } from 'react'
import { cn } from '../../../ui/cn.ts'
import { DebugRow, DebugSectionTitle, valueText } from '../../../ui/debug/DebugSections.tsx'
import { type DiagnosticRow, levelOutcome, levelsOf } from './diagnostics.ts'

/**
 * Links the buttons of the table to the detail they open. One row at most is expanded in a table,
 * so its detail is the one element there with this id.
 */
const DETAIL = 'duplicate-diagnostics-detail'

/** Shows why the photograph is, or is not, a duplicate of its neighbours. */
export function DuplicateDiagnosticsTable({ rows }: { rows: readonly DiagnosticRow[] }) {
  // Keeps the id and not the row, so the detail shows current data when `rows` changes and
  // disappears when its row is gone.
  const [expanded, setExpanded] = useState<string | null>(null)
  if (!rows.length) return null
  const row = rows.find(({ id }) => id === expanded)
  return (
    <div className="mb-3">
      <DebugSectionTitle>Duplicate Diagnostics</DebugSectionTitle>
      <table className="w-full text-left">
        <thead className="text-tyranus">
          <tr>
            <th>cmp</th>
            <th>status</th>
            <th>reason</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(({ id, comparatorAssetId, comparatorLabel, status, filteredReason }) => (
            <tr key={id} className={cn('align-top', id === expanded && 'bg-gumboot')}>
              <td className="pr-3">
                <button
                  type="button"
                  title={comparatorAssetId}
                  aria-expanded={id === expanded}
                  aria-controls={DETAIL}
                  className="underline"
                  onClick={() => setExpanded(id === expanded ? null : id)}
                >
                  {comparatorLabel}
                </button>
              </td>
              <td className="pr-3">{status}</td>
              <td>{filteredReason ?? '—'}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {row && <DuplicateDiagnosticDetail key={row.id} row={row} />}
    </div>
  )
}

/**
 * The keys are the results of `levelOutcome`. A skipped level gets no class and keeps the
 * inherited colour.
 */
const outcomeColours = { passed: 'text-green-400', failed: 'text-red-400', skipped: '' }

/**
 * Shows one comparison, with a tab for each level it has values for and the values of the selected
 * level.
 */
function DuplicateDiagnosticDetail({ row }: { row: DiagnosticRow }) {
  const { status, filteredAtLevel, filteredReason, levels } = row
  const names = levelsOf(row)
  // Opens at the level that ended the comparison, since that explains the result, or else at the
  // first level. A row filtered at "gaze" opens "gaze" if it has values for it. Without any
  // levels, the selection is undefined and no values are listed. The initial value is read at
  // mounting, so it relies on the key set by the table.
  const [selected, select] = useState(filteredAtLevel && filteredAtLevel in levels ? filteredAtLevel : names[0])
  return (
    <div id={DETAIL} className="mt-2 rounded-3 bg-black/30 p-2">
      <div>
        <b className="uppercase">{status}</b>
        {filteredReason && ` · ${filteredReason}`}
      </div>
      <div role="tablist" className="my-1 flex gap-3">
        {names.map(level => (
          <button
            key={level}
            type="button"
            role="tab"
            aria-selected={level === selected}
            onClick={() => select(level)}
            className={cn(
              outcomeColours[levelOutcome(level, filteredAtLevel)],
              level === selected && 'font-bold underline',
            )}
          >
            {level}
          </button>
        ))}
      </div>
      {Object.entries((selected && levels[selected]) || {}).map(([name, value]) => (
        <DebugRow key={name} label={name}>
          {valueText(value)}
        </DebugRow>
      ))}
    </div>
  )
}
