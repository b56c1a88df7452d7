import { extname } from 'node:path'
import { type FileResource, RAW_EXTENSIONS } from '../contract.ts'

const kinds: Record<string, string> = { JPG: 'JPEG', HEIF: 'HEIC', HIF: 'HEIC' }

export function asFile(
  image: string,
  { type, path, stamp }: { type: string; path: string; stamp?: string },
): FileResource {
  const extension = extname(path).slice(1).toUpperCase()
  return {
    type: 'file',
    id: `${image}.${type}`,
    attributes: { path, type: RAW_EXTENSIONS.includes(extension) ? 'RAW' : (kinds[extension] ?? extension), stamp },
    relationships: { asset: { data: { type: 'asset', id: image } } },
  }
}
