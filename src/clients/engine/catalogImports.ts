import type { Answer } from '../../../platform/engine/contract.ts'

interface CatalogImport {
  importDate: string
  imageCount: number
}

/** Returns when photographs were last imported into a catalog, in the engine's order. */
export const parseLastCatalogImports = (answer: Answer<'getLRLastCatalogImports'>): CatalogImport[] =>
  answer.map(({ import_date, image_count }) => ({ importDate: import_date, imageCount: image_count }))
