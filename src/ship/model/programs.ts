import { platform as thisPlatform } from '../../core/platform.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'
import type { EditingProgramId } from './formValues.ts'

type Platform = typeof thisPlatform

const captureOne = { captureOne: 'Capture One' }
const photoshop = { photoshop: 'Photoshop (Camera Raw)' }
const lightroom = { lightroomClassic: 'Lightroom Classic', lightroomCC: 'Lightroom CC' }

/** What can be shipped to, by id. Launchers for the last two exist on macOS alone. */
export const editingProgramNames: Record<Platform, Readonly<Partial<Record<EditingProgramId, string>>>> = {
  macOS: { ...lightroom, ...captureOne, ...photoshop, other: 'Other' },
  windows: { ...lightroom, other: 'Other' },
}

const others = {
  adobePhotoshopCC: 'Adobe Photoshop CC',
  adobePhotoshopElements: 'Adobe Photoshop Elements',
  auroraHDR: 'Aurora HDR',
  corelPaintshopPro: 'Corel Paintshop Pro',
  fotor: 'Fotor',
  gimp: 'GIMP',
  skylumLuminarAI: 'Skylum Luminar AI',
  topazLabsSharpenAI: 'Topaz Labs Sharpen AI',
  topazLabsGigapixelAI: 'Topaz Labs Gigapixel AI',
  topazLabsDenoiseAI: 'Topaz Labs Denoise AI',
  otherEditingProgram: 'Other (Editing Program)',
}
/** What photographers can tell us that they use instead. */
export const otherEditingProgramNames: Record<Platform, Readonly<Record<string, string>>> = {
  macOS: others,
  windows: { ...captureOne, ...photoshop, ...others },
}

/** Nothing for a program that this platform does not know. */
export function editingProgramLabel(id: string, t: Translate, platform = thisPlatform): string | undefined {
  if (id === 'other') return t('ship.shipModal.editingProgram.other')
  if (id === 'otherEditingProgram') return t('ship.shipModal.editingProgram.otherEditingProgram')
  return { ...otherEditingProgramNames[platform], ...editingProgramNames[platform] }[id]
}

const optionsOf = (names: Readonly<Record<string, string>>, t: Translate) =>
  Object.keys(names).map(value => ({ type: 'item' as const, value, label: editingProgramLabel(value, t) }))
export const editingProgramOptions = (t: Translate, platform = thisPlatform) =>
  optionsOf(editingProgramNames[platform], t)
export const otherEditingProgramOptions = (t: Translate, platform = thisPlatform) =>
  optionsOf(otherEditingProgramNames[platform], t)

/** Photographs can be edited with styles on the way. */
export const isEditShipProgram = (id: EditingProgramId): boolean => id === 'lightroomClassic' || id === 'lightroomCC'
/** Takes several styles: the first in force, the others as snapshots. */
export const isPluginShipProgram = (id: EditingProgramId): boolean => id === 'lightroomClassic'
/** The photographer drags the files over; elsewhere, the program is started with them. */
export const canDragDropShip = (id: EditingProgramId, isDragFlagOn: boolean, platform = thisPlatform): boolean =>
  isEditShipProgram(id) && (platform === 'windows' || isDragFlagOn)
