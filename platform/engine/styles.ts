import sharp, { type Sharp } from 'sharp'
import { DEFAULT_STYLE_NAMES, type EngineStyle } from './contract.ts'

/** The maker's styles, and how each draws a picture. */
const looks: { style: EngineStyle; draw: (picture: Sharp) => Sharp }[] = [
  {
    style: builtIn('5d0c1f9e-7a52-4f4e-9d55-0f2a6c0b7e01', DEFAULT_STYLE_NAMES.colour, 'colour'),
    draw: picture => picture.modulate({ saturation: 1.1 }).linear(1.06, -6),
  },
  {
    style: builtIn('5d0c1f9e-7a52-4f4e-9d55-0f2a6c0b7e02', DEFAULT_STYLE_NAMES.bw, 'bw'),
    draw: picture => picture.grayscale().linear(1.12, -12),
  },
]

export const builtInStyles = looks.map(look => look.style)

/** Nothing: this style is not known. */
export async function drawInStyle(jpeg: Uint8Array, id: string): Promise<Uint8Array | undefined> {
  const look = looks.find(({ style }) => style.id === id)
  return look && (await look.draw(sharp(jpeg)).jpeg({ quality: 80 }).toBuffer())
}

function builtIn(id: string, name: string, preset_type: EngineStyle['preset_type']): EngineStyle {
  const since = '2025-01-01T00:00:00.000Z'
  return {
    id,
    name,
    preset_type,
    author: 'Orvelle',
    allow_corrections: false,
    status: 'Complete',
    image_count: 0,
    created_at: since,
    updated_at: since,
    model_id: null,
    bundled: true,
    model_downloaded: true,
    correction_count: 0,
    revision: 1,
  }
}
