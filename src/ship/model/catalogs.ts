import { truncateMiddle } from '../../core/fileNames.ts'

export const CATALOG_SUFFIX = 'lrcat'
/** The value of the menu item that asks for a file. It is selected while no catalog is known. */
export const MANUAL_CATALOG_VALUE = 'manual-catalog'

const NAME_LENGTH = 29

export const shownCatalogName = (fileName: string): string =>
  fileName.length > NAME_LENGTH ? truncateMiddle(fileName.replace(/\.lrcat$/, ''), NAME_LENGTH) : fileName

/** Lists the last used catalog at the end, because the form already offers it elsewhere. */
export function listedCatalogs(added: readonly string[], recent: readonly string[], current?: string): string[] {
  const lastUsed = current ?? recent[0]
  return [...new Set([...added, ...recent.filter(path => path !== lastUsed), ...(lastUsed ? [lastUsed] : [])])]
}

/** Returns the path of a new catalog, in a folder of the same name. */
export function newCatalogPath(folder: string, name: string, separator: string): string {
  return [folder, name, `${name}.${CATALOG_SUFFIX}`].join(separator)
}
