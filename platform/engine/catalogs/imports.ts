import { basename, dirname, sep } from 'node:path'
import { fromMillennium, openCatalog } from './open.ts'

/** Returns when photographs were last imported into a catalog, newest first. */
export function listImports({ file, limit }: { file: string; limit: number }) {
  const catalog = openCatalog(file)
  try {
    const imports = catalog
      .prepare(
        `select importDate, (select count(*) from AgLibraryImportImage where import = AgLibraryImport.id_local) as images
          from AgLibraryImport order by id_local desc limit ?`,
      )
      .all(limit) as { importDate: string | number; images: number }[]
    return imports.map(({ importDate, images }) => ({
      import_date: dateOf(importDate)?.toISOString() ?? '',
      image_count: images,
    }))
  } finally {
    catalog.close()
  }
}

function dateOf(value: string | number): Date | undefined {
  const date = Number.isFinite(Number(value)) && value !== '' ? fromMillennium(Number(value)) : new Date(value)
  return Number.isNaN(date.getTime()) ? undefined : date
}

/** Returns how many of these files are in the catalog. */
export function countImported({ file, files }: { file: string; files: string[] }): number {
  const wanted = Map.groupBy(files, path => plain(`${dirname(path)}${sep}`))
  const catalog = openCatalog(file)
  try {
    const folders = catalog
      .prepare(
        `select folder.id_local as id, root.absolutePath || folder.pathFromRoot as path
          from AgLibraryFolder folder join AgLibraryRootFolder root on root.id_local = folder.rootFolder`,
      )
      .all() as { id: number; path: string }[]
    const filesIn = catalog.prepare("select baseName || '.' || extension as name from AgLibraryFile where folder = ?")
    let count = 0
    for (const { id, path } of folders) {
      const here = wanted.get(plain(path))
      if (!here) continue
      const names = new Set(filesIn.all(id).map(({ name }) => plain(name as string)))
      count += here.filter(path => names.has(plain(basename(path)))).length
    }
    return count
  } finally {
    catalog.close()
  }
}

/** Systems write "é" in different ways, and few distinguish capitals. */
const plain = (path: string) => path.normalize('NFC').replaceAll('\\', '/').toLowerCase()
