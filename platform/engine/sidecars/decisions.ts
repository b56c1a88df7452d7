import { type Language, languageOf } from '../../languages.ts'
import type { ColorLabel, Crop } from '../contract.ts'
import { colorOf } from '../pictures/colorWords.ts'
import type { ImageRow } from '../records/images.ts'
import type { PropertyName, SideFile } from './xmp.ts'

/** What was decided about a photograph; null where nothing was. */
export type Decisions = Pick<ImageRow, 'rating' | 'color' | 'tagged' | 'hide' | 'crop' | 'turned' | 'taken'>

/** Lightroom knows a colour only by its name in the language that it speaks itself. */
const LABELS: Record<Language, Record<ColorLabel, string>> = {
  en: { Red: 'Red', Yellow: 'Yellow', Green: 'Green', Blue: 'Blue', Purple: 'Purple' },
  de: { Red: 'Rot', Yellow: 'Gelb', Green: 'Grün', Blue: 'Blau', Purple: 'Lila' },
  es: { Red: 'Rojo', Yellow: 'Amarillo', Green: 'Verde', Blue: 'Azul', Purple: 'Púrpura' },
}

/** False when the side file says so already. */
export function writeDecisions(file: SideFile, decisions: Decisions, language: string): boolean {
  return file.change({
    ...(decisions.rating !== null && { 'xmp:Rating': String(decisions.rating) }),
    ...labelOf(file, decisions.color, language),
    ...pickOf(decisions),
    ...(decisions.turned !== null && { 'tiff:Orientation': String(decisions.turned) }),
    ...cropOf(file, decisions.crop),
    ...(decisions.taken !== null && { 'exif:DateTimeOriginal': decisions.taken.slice(0, 19) }),
  })
}

type Changes = Partial<Record<PropertyName, string | null>>

function labelOf(file: SideFile, color: string | null, language: string): Changes {
  if (color === null) return {}
  if (!color) return { 'xmp:Label': null }
  const label = file.text('xmp:Label')
  const isSame = label !== undefined && colorOf(label) === color
  return isSame ? {} : { 'xmp:Label': LABELS[languageOf(language) ?? 'en'][color as ColorLabel] }
}

function pickOf({ tagged, hide }: Decisions): Changes {
  if (tagged === null && hide === null) return {}
  if (hide) return { 'xmpDM:pick': '-1', 'xmpDM:good': 'False' }
  return tagged ? { 'xmpDM:pick': '1', 'xmpDM:good': 'True' } : { 'xmpDM:pick': '0', 'xmpDM:good': null }
}

export const cropProperties = (crop: Crop): Changes => ({
  'crs:HasCrop': 'True',
  'crs:CropLeft': String(crop.left),
  'crs:CropTop': String(crop.top),
  'crs:CropRight': String(crop.right),
  'crs:CropBottom': String(crop.bottom),
  'crs:CropAngle': String(crop.angle),
})

function cropOf(file: SideFile, stored: string | null): Changes {
  const crop: Crop | null = stored && JSON.parse(stored)
  if (crop) return cropProperties(crop)
  const isTakenBack = stored !== null && file.text('crs:HasCrop') === 'True'
  if (!isTakenBack) return {}
  const edges = ['Left', 'Top', 'Right', 'Bottom', 'Angle'].map(edge => [`crs:Crop${edge}`, null])
  return { 'crs:HasCrop': 'False', ...Object.fromEntries(edges) }
}
