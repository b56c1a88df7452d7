import type { ImageToGroup } from '../types.ts'

type Shot = Pick<ImageToGroup, 'capturedAt' | 'model' | 'serial'>

/**
 * Returns the camera of each image: its serial number. An image without one belongs to the camera that took a photograph
 * at the same moment, because it may be an export. All others, such as those of a phone, go to the camera of the last one
 * of the same model, or else of the one before, so that no burst falls apart. Takes images in order of capture, because
 * names change.
 */
export function camerasOf(images: readonly Shot[]): string[] {
  const originals = new Map<string, string>()
  for (const image of images) {
    const serial = serialOf(image)
    if (serial)
      for (const moment of [...momentsOf(image), ...momentsOf({ ...image, model: '' })]) originals.set(moment, serial)
  }
  const latest = new Map<string, string>()
  let camera = images.map(serialOf).find(Boolean) ?? ''
  return images.map(image => {
    const original = momentsOf(image).flatMap(moment => originals.get(moment) ?? [])[0]
    camera = serialOf(image) ?? original ?? latest.get(image.model ?? '') ?? camera
    if (image.model) latest.set(image.model, camera)
    return camera
  })
}

/**
 * Returns the number of a camera, or undefined if a photograph does not tell it. Some programs leave out the first
 * zeros, or write a word instead. ExifTool tells some numbers in another form: XFR2203070007 as
 * "(XFR) 2022:03:07 no. 0007".
 */
export const serialOf = ({ serial }: { serial?: string | null }): string | undefined =>
  serial?.replace(/[():]| \d\d(?=\d\d:)| no\. /g, '').match(/^(?=.*\d)0*([^0].*)/)?.[1]

/** Returns texts for the moment of a photograph and for its second, because some programs leave out fractions. */
const momentsOf = ({ capturedAt, model = '' }: Shot): string[] =>
  capturedAt === undefined ? [] : [`${capturedAt} ms ${model}`, `${Math.floor(capturedAt / 1000)} s ${model}`]
