import { truncateMiddle } from '../../core/fileNames.ts'

export const CATALOG_SUFFIX = 'lrcat'
/** Chosen while no catalog is known; the item that asks for a file. */
export const MANUAL_CATALOG_VALUE = 'manual-catalog'

const NAME_LENGTH = 29

export const shownCatalogName = (fileName: string): string =>
  fileName.length > NAME_LENGTH ? truncateMiddle(fileName.replace(/\.lrcat$/, ''), NAME_LENGTH) : fileName

/** The one that was used last is offered by itself already, so it comes last. */
export function listedCatalogs(added: readonly string[], recent: readonly string[], current?: string): string[] {
  const lastUsed = current ?? recent[0]
  return [...new Set([...added, ...recent.filter(path => path !== lastUsed), ...(lastUsed ? [lastUsed] : [])])]
}

/** A new catalog gets a folder of its own name. */
export function newCatalogPath(folder: string, name: string, separator: string): string {
  return [folder, name, `${name}.${CATALOG_SUFFIX}`].join(separator)
}
