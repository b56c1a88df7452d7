/*
 * Shows named groups of values as titled blocks of rows for debugging. `DebugSections` takes an
 * object of sections, makes a title from each key and prints each value through `valueText`. Rows
 * with an undefined value are left out, while null is printed. The title and the row are exported,
 * so other views can build the same layout with content of their own.
 */
import type { ReactNode } from 'react'

export type Section = Readonly<Record<string, unknown>>

/** Turns a name into a title: "zoom_state" becomes "Zoom State". */
export const sectionTitle = (name: string): string =>
  name
    .replaceAll(/_|assessment/g, ' ')
    .trim()
    .replaceAll(/(^|\s)\S/g, letter => letter.toUpperCase())
    .replaceAll(/\s+/g, ' ')

export function valueText(value: unknown): string {
  if (typeof value === 'string') return value
  // Rounds to four decimals, and the way back through `Number` drops trailing zeros: 1.23456
  // becomes "1.2346" and 2 stays "2".
  if (typeof value === 'number') return String(Number(value.toFixed(4)))
  if (Array.isArray(value)) return value.map(valueText).join(', ')
  // Parts are written by the same function, so { x: 1.23456, y: 2 } becomes "x 1.2346, y 2". Null
  // also has the type "object" and must pass on to `String`.
  if (typeof value === 'object' && value)
    return Object.entries(value)
      .map(([name, part]) => `${name} ${valueText(part)}`)
      .join(', ')
  return String(value)
}

/** Lists values by section, with a row for each value that exists. */
export const DebugSections = ({ sections }: { sections: Readonly<Record<string, Section>> }) =>
  Object.entries(sections).map(([name, rows]) => (
    <div key={name} className="mb-3">
      <DebugSectionTitle>{sectionTitle(name)}</DebugSectionTitle>
      {Object.entries(rows).map(
        ([label, value]) =>
          value !== undefined && (
            <DebugRow key={label} label={label}>
              {valueText(value)}
            </DebugRow>
          ),
      )}
    </div>
  ))

export const DebugSectionTitle = ({ children }: { children: ReactNode }) => (
  <h3 className="mb-1 font-semibold text-10 text-tyranus uppercase">{children}</h3>
)

export const DebugRow = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <div className="flex justify-between gap-6 leading-[18px]">
    <span className="shrink-0 text-tyranus">{label}</span>
    <span className="max-w-80 break-words text-right tabular-nums">{children}</span>
  </div>
)
