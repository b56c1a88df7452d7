import { persistedFlag, persistedJson } from './persistedValue.ts'

/** Switches that developers set with the tools on `dt`. */
export const debugSwitches = {
  /** Prints analytics commands as they are queued. */
  logEvents: persistedFlag('dt.logEvents'),
  /** Start and end of the part of the catalogs that style training offers. */
  editCatalogSlice: persistedJson<[start?: number, end?: number] | null>('edit-catalog-slice-args', null),
  /** Shows the time-out page once at the next start. */
  triggerErr02: persistedFlag('triggerErr02'),
  /** Shows built-in samples instead of the engine's shoot highlights. */
  shootHighlightsFixture: { on: false },
}
