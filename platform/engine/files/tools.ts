import type { TaskProcess } from '../../taskProcess.ts'
import type { Drives } from '../drives/drives.ts'
import type { Events } from '../events.ts'
import type { Database } from '../records/database.ts'
import type { Duplicates } from '../records/duplicates.ts'
import type { Previews } from '../records/previews.ts'
import type { Project, Projects } from '../records/projects.ts'
import type { HandTasks } from './hand/tasks.ts'

/** What work on the photographer's files needs. */
export interface FileTools {
  database: Database
  drives: Drives
  duplicates: Duplicates
  events: Events
  /** Does what takes long on the photographer's drives. */
  hand: Pick<TaskProcess<HandTasks>, 'run'>
  previews: Previews
  projects: Projects
}

/** Where another program has been, the folder is looked at again. */
export interface FileToolsAndScans extends FileTools {
  scans: { lookAgain(project: Project): void }
}
