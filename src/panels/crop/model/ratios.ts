import type { Size } from '../../../core/geometry.ts'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'

const fixed = {
  square: 1,
  '3x2': 3 / 2,
  '2x3': 2 / 3,
  '4x3': 4 / 3,
  '3x4': 3 / 4,
  '5x4': 5 / 4,
  '4x5': 4 / 5,
  '16x9': 16 / 9,
  '9x16': 9 / 16,
} as const
export type RatioKey = 'custom' | 'original' | keyof typeof fixed

/** The ratios in the order of the menu. */
export const ratioKeys = ['custom', 'original', ...(Object.keys(fixed) as (keyof typeof fixed)[])] as const
export const isRatioKey = (key: string | null): key is RatioKey => ratioKeys.includes(key as RatioKey)
export const ratioLabelId = (key: RatioKey): PlainMessageId => `crop.panel.aspect.${key}`

/** Returns width divided by height, or null for a custom crop. */
export const ratioOf = (key: RatioKey, picture: Size): number | null =>
  key === 'custom' ? null : key === 'original' ? picture.width / picture.height : fixed[key]

/** Returns the ratio that matches a crop. The photograph's own ratio comes first. */
export function ratioKeyOf(crop: Size, picture: Size): RatioKey {
  const [, ...named] = ratioKeys
  return named.find(key => hasRatio(crop, ratioOf(key, picture)!)) ?? 'custom'
}
export const hasRatio = ({ width, height }: Size, ratio: number) => Math.abs(width / height - ratio) < 0.01

/** Returns the ratio after the frame was turned on its side. */
export const flippedKey = (key: RatioKey): RatioKey => {
  if (key === 'square' || key === 'custom') return key
  return key === 'original' ? 'custom' : (key.split('x').reverse().join('x') as RatioKey)
}
