import type { UnknownAction } from '@reduxjs/toolkit'
import { z } from 'zod'
import type { RootState } from '../core/store.ts'
import { DEFAULT_FILENAME_FORMULA, type FilenameFormulaBlock } from './model/preferences.ts'
import {
  selectDontIncludeDuplicates,
  selectFilenameFormula,
  selectOptInImageDataCollection,
  selectRenameFilesOnIngest,
} from './select.ts'
import { preferencesActions } from './state.ts'

/** A setting that the cloud account carries from machine to machine, in the form in which it is stored there. */
export interface SyncedSetting<Value = unknown> {
  schema: z.ZodType<Value>
  /** The value of a new installation. */
  standard: Value
  select(state: RootState): Value
  /** The action with which the photographer changes it. */
  changedBy: { match(action: unknown): boolean }
  /**
   * Makes the action for a value from the account. It must differ from `changedBy`, or the value would be sent back
   * there.
   */
  pulled(value: Value): UnknownAction
  /** Merges the values of two machines. Without this, the last change counts. */
  merge?(cloud: Value, own: Value): Value
}
export const synced = <Value>(setting: SyncedSetting<Value>) => setting as SyncedSetting

/** The keys of blocks differ on each machine, so they are not stored in the account. */
const formula = z.array(z.object({ type: z.string(), param: z.string().optional(), required: z.boolean().optional() }))
const withoutKeys = (blocks: readonly FilenameFormulaBlock[]) => formula.parse(blocks)

const { applyCloudSettings } = preferencesActions

/** The synced preferences, keyed by their names in the account. */
export const syncedPreferences: Record<string, SyncedSetting> = {
  optInImageDataCollection: synced({
    schema: z.boolean().default(false),
    standard: false,
    select: selectOptInImageDataCollection,
    changedBy: preferencesActions.setOptInImageDataCollection,
    pulled: optInImageDataCollection => applyCloudSettings({ optInImageDataCollection }),
  }),
  ingestNoDuplicates: synced({
    schema: z.boolean().optional(),
    standard: false,
    select: selectDontIncludeDuplicates,
    changedBy: preferencesActions.setDontIncludeDuplicates,
    pulled: dontIncludeDuplicates => applyCloudSettings({ dontIncludeDuplicates }),
  }),
  ingestRenameFiles: synced({
    schema: z.boolean().optional(),
    standard: false,
    select: selectRenameFilesOnIngest,
    changedBy: preferencesActions.setRenameFiles,
    pulled: renameFiles => applyCloudSettings({ renameFiles }),
  }),
  ingestRenameFilesFormula: synced({
    schema: formula,
    standard: withoutKeys(DEFAULT_FILENAME_FORMULA),
    select: state => withoutKeys(selectFilenameFormula(state)),
    changedBy: preferencesActions.setFilenameFormula,
    pulled: blocks =>
      applyCloudSettings({ filenameFormula: blocks.map(block => ({ key: crypto.randomUUID(), ...block })) }),
  }),
}
