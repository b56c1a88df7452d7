import { HEIF_EXTENSIONS, JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../../contract.ts'

const ends = (extensions: string[]) => (file: string) =>
  extensions.some(extension => file.toUpperCase().endsWith(`.${extension}`))

export const isRaw = ends(RAW_EXTENSIONS)
export const isJpeg = ends(JPEG_EXTENSIONS)
/** Whether it is called a HEIC file. Some of these are JPEGs: see `holdsHeic`. */
export const isHeic = ends(HEIF_EXTENSIONS)
