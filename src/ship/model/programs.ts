import { platform as thisPlatform } from '../../core/platform.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'

type Platform = typeof thisPlatform

const everywhere: readonly Platform[] = ['macOS', 'windows']

/** The programs that photographs can be shipped to. To add one, also add it to what `shell/helpers` looks for. */
const editingPrograms = {
  lightroomClassic: { name: 'Lightroom Classic', offeredOn: everywhere },
  lightroomCC: { name: 'Lightroom CC', offeredOn: everywhere },
  captureOne: { name: 'Capture One', offeredOn: ['macOS'] },
  photoshop: { name: 'Photoshop (Camera Raw)', offeredOn: ['macOS'] },
  other: { name: 'Other', offeredOn: everywhere },
} satisfies Record<string, { name: string; offeredOn: readonly Platform[] }>
export type EditingProgramId = keyof typeof editingPrograms

const namesOf = (isWanted: (offeredOn: readonly Platform[]) => boolean): Readonly<Record<string, string>> =>
  Object.fromEntries(
    Object.entries(editingPrograms).flatMap(([id, { name, offeredOn }]) => (isWanted(offeredOn) ? [[id, name]] : [])),
  )
const editingProgramNames = (platform: Platform) => namesOf(offeredOn => offeredOn.includes(platform))

/** Other programs that photographers can say they use. */
const otherEditingProgramNames = (platform: Platform): Readonly<Record<string, string>> => ({
  ...namesOf(offeredOn => !offeredOn.includes(platform)),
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
})

/** Returns undefined for a program that does not exist on this platform. */
export function editingProgramLabel(id: string, t: Translate, platform = thisPlatform): string | undefined {
  if (id === 'other') return t('ship.shipModal.editingProgram.other')
  if (id === 'otherEditingProgram') return t('ship.shipModal.editingProgram.otherEditingProgram')
  return { ...otherEditingProgramNames(platform), ...editingProgramNames(platform) }[id]
}

const optionsOf = (names: Readonly<Record<string, string>>, t: Translate) =>
  Object.keys(names).map(value => ({ type: 'item' as const, value, label: editingProgramLabel(value, t) }))
export const editingProgramOptions = (t: Translate, platform = thisPlatform) =>
  optionsOf(editingProgramNames(platform), t)
export const otherEditingProgramOptions = (t: Translate, platform = thisPlatform) =>
  optionsOf(otherEditingProgramNames(platform), t)

/** Whether photographs can be edited with styles before they are shipped to it. */
export const isEditShipProgram = (id: EditingProgramId): boolean => id === 'lightroomClassic' || id === 'lightroomCC'
/** Whether it accepts several styles: the first as the current settings, the others as snapshots. */
export const isPluginShipProgram = (id: EditingProgramId): boolean => id === 'lightroomClassic'
/** Whether the photographer drags the files into the program. Otherwise, the program is started with them. */
export const canDragDropShip = (id: EditingProgramId, isDragFlagOn: boolean, platform = thisPlatform): boolean =>
  isEditShipProgram(id) && (platform === 'windows' || isDragFlagOn)
