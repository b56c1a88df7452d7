import type { Filters } from '../../images/model/filter.ts'
import type { ShipFormValues } from './formValues.ts'
import { isEditShipProgram } from './programs.ts'

/** Problems that the photographer should know about before shipping. */
export type ShipIssueType =
  | 'other-ship-under-way'
  | 'capture-one-failure'
  | 'already-imported'
  | 'tagged-rejected'
  | 'first-pass-in-progress'
  | 'scanning-in-progress'
  | 'edit-is-lightroom-only'
  | 'no-corrections-in-lightroom-cc'
  | 'edit-all-non-raw'
  | 'edit-partial-non-raw'
  | 'profile-training'

export interface ShipIssue {
  status: ShipIssueType
  /** An error prevents the form from being sent. */
  type: 'error' | 'info' | 'warning'
  /** Once dismissed, it never appears again. */
  dismissable: boolean
}

const levels: Record<ShipIssueType, Pick<ShipIssue, 'type' | 'dismissable'>> = {
  'other-ship-under-way': { type: 'error', dismissable: false },
  'capture-one-failure': { type: 'warning', dismissable: false },
  'already-imported': { type: 'info', dismissable: false },
  'tagged-rejected': { type: 'info', dismissable: false },
  'first-pass-in-progress': { type: 'warning', dismissable: true },
  'scanning-in-progress': { type: 'warning', dismissable: true },
  'edit-is-lightroom-only': { type: 'warning', dismissable: true },
  'no-corrections-in-lightroom-cc': { type: 'info', dismissable: true },
  'edit-all-non-raw': { type: 'error', dismissable: false },
  'edit-partial-non-raw': { type: 'warning', dismissable: false },
  'profile-training': { type: 'info', dismissable: false },
}

export interface ShipCircumstances {
  isEditToggledOn: boolean
  imageCount: number
  /** The number of these photographs that have a RAW file. */
  rawCount: number
  toShipCount: number
  previouslyShippedImageCount: number
  /** Whether a shipment of another shoot is still running. */
  isOtherShipUnderWay: boolean
  /** Whether the last shipment to Capture One failed. */
  hasCaptureOneFailed: boolean
  isAssessed: boolean
  isScanned: boolean
  /** Whether the view is filtered by the engine's verdicts. */
  isViewFilteredByResult: boolean
}

/** Whether the filters use the engine's verdicts. Photographs without a verdict never pass these. */
export const isFilteredByResult = (filters: Filters): boolean =>
  !!(filters.SHOW_BY_FIRST_PASS_RESULT || filters.SHOW_BY_FIRST_PASS_PLUS)

/** Returns errors first, then information, then warnings. */
export function collectShipIssues(values: ShipFormValues, now: ShipCircumstances): ShipIssue[] {
  const { program, edit, imageSelection } = values
  const { imageSelectionMode: mode, filters } = imageSelection
  const tags = filters.SHOW_BY_TAG?.param ?? []
  const isSelectedByResult =
    (mode === 'all' && now.isViewFilteredByResult) || (mode === 'filters' && isFilteredByResult(filters))
  const found: Record<ShipIssueType, boolean> = {
    'other-ship-under-way': now.isOtherShipUnderWay,
    'capture-one-failure': now.toShipCount > 0 && program.shipTo === 'captureOne' && now.hasCaptureOneFailed,
    'already-imported': now.previouslyShippedImageCount > 0 && program.toggledOn,
    'tagged-rejected':
      now.toShipCount > 0 &&
      (tags.includes('tagged') || tags.includes('rejected')) &&
      !isEditShipProgram(program.shipTo),
    'first-pass-in-progress': !now.isAssessed && isSelectedByResult,
    'scanning-in-progress': (mode === 'filters' || mode === 'all') && !now.isScanned,
    'edit-is-lightroom-only': !isEditShipProgram(program.shipTo),
    'no-corrections-in-lightroom-cc':
      program.shipTo === 'lightroomCC' &&
      edit.toggledOn &&
      edit.selectedProfiles.some(({ author }) => author === 'user'),
    'edit-all-non-raw': now.isEditToggledOn && now.imageCount > 0 && !now.rawCount,
    'edit-partial-non-raw': now.isEditToggledOn && now.rawCount > 0 && now.rawCount < now.imageCount,
    'profile-training': edit.selectedProfiles.some(
      ({ hasModel, status }) => hasModel && status !== 'complete' && status !== 'correcting',
    ),
  }
  return (Object.keys(found) as ShipIssueType[])
    .filter(status => found[status])
    .map(status => ({ status, ...levels[status] }))
    .sort((a, b) => a.type.localeCompare(b.type))
}
