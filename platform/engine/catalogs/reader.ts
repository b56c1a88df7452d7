// A separate process reads catalogs, because they are on the photographer's drives, and database queries wait for the
// disk.
import { answerTasks } from '../../taskProcess.ts'
import { countImported, listImports } from './imports.ts'
import { countImages, listCollections, listFolders, readEdits } from './questions.ts'
import { findFiles, readCatalog } from './readCatalog.ts'
import { recentCatalogs } from './recent.ts'
import { searchFolders } from './walk.ts'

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
  searchFolders,
}
export type CatalogTasks = typeof catalogTasks

answerTasks(catalogTasks)
// A listener would not run during a database query. Without one, the signal ends the process, which leaves nothing to
// clean up.
process.removeAllListeners('SIGTERM')
