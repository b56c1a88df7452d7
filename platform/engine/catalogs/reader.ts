// The process that reads catalogs: they lie on the photographer's drives, and questions to a database wait for the disk.
import { answerTasks } from '../../taskProcess.ts'
import { countImported, listImports } from './imports.ts'
import { countImages, listCollections, listFolders, readEdits } from './questions.ts'
import { findFiles, readCatalog } from './readCatalog.ts'
import { recentCatalogs } from './recent.ts'
import { walkOn } from './walk.ts'

const catalogTasks = {
  countImages,
  countImported,
  findFiles,
  listCollections,
  listFolders,
  listImports,
  readCatalog,
  readEdits,
  recentCatalogs,
  walkOn,
}
export type CatalogTasks = typeof catalogTasks

answerTasks(catalogTasks)
process.removeAllListeners('SIGTERM') // it would not be heard while a catalog is being asked; and nothing has to be cleared away
