import type { TaskProcess } from '../../taskProcess.ts'
import type { Drives } from '../drives/drives.ts'
import type { Events } from '../events.ts'
import type { Database } from '../records/database.ts'
import type { Duplicates } from '../records/duplicates.ts'
import type { Previews } from '../records/previews.ts'
import type { Project, Projects } from '../records/projects.ts'
import type { FileWorkerTasks } from './fileWorker/tasks.ts'

/** The parts of the engine that are needed to work on the photographer's files. */
export interface FileTools {
  database: Database
  drives: Drives
  duplicates: Duplicates
  events: Events
  /** The process that does slow work on the photographer's drives. */
  fileWorker: Pick<TaskProcess<FileWorkerTasks>, 'run'>
  previews: Previews
  projects: Projects
}

/** Also has the scans: a folder is scanned again if another program has changed it. */
export interface FileToolsAndScans extends FileTools {
  scans: { lookAgain(project: Project): void }
}
