import { persistedFlag, persistedJson } from './persistedValue.ts'

/** Set by developers with the tools on `dt`. */
export const debugSwitches = {
  /** Prints analytics commands as they are queued. */
  logEvents: persistedFlag('dt.logEvents'),
  /** Start and end of the part of the catalogs that style training offers. */
  editCatalogSlice: persistedJson<[start?: number, end?: number] | null>('edit-catalog-slice-args', null),
  /** The next start shows the time-out page once. */
  triggerErr02: persistedFlag('triggerErr02'),
  /** Built-in samples instead of the engine's shoot highlights. */
  shootHighlightsFixture: { on: false },
}
