import { mkdir } from '../../../disk.ts'
import { exists, isFolder } from '../../../files.ts'
import type { TaskProcess } from '../../../taskProcess.ts'
import type { IngestProblem } from '../../contract.ts'
import { backUpShot, beginBackup } from './backups.ts'
import { listCard, listSessions } from './listing.ts'
import { findMoved } from './moved.ts'
import { planIngest, takePlanned } from './order.ts'
import type * as Pictures from './pictures.ts'
import { forgetPlaces, isInPlace } from './places.ts'
import { findCard, roomAt } from './plan.ts'
import { copyShot, forgetArrived, whyNotWritten } from './shots.ts'

/**
 * The tasks of the process. The code that reads pictures is large, so it is loaded only when needed: copying works
 * without it.
 */
export const copierTasks = {
  listCard,
  listSessions,
  thumbOf: async (...given: Parameters<typeof Pictures.thumbOf>) => (await import('./pictures.ts')).thumbOf(...given),
  informationOf: async (...given: Parameters<typeof Pictures.informationOf>) =>
    (await import('./pictures.ts')).informationOf(...given),
  planIngest,
  takePlanned,
  roomAt,
  findCard,
  copyShot,
  beginBackup,
  backUpShot,
  findMoved,
  exists,
  holdsAnything: isFolder,
  /**
   * Creates the destinations. `shoot` is the folder that contains them. Returns the problem if that is not possible.
   */
  async begin(sources: string[], destinations: string[], shoot: string): Promise<IngestProblem | undefined> {
    try {
      for (const folder of destinations) await mkdir(folder, { recursive: true })
    } catch (error) {
      return whyNotWritten(error)
    }
    forgetPlaces([...sources, ...destinations])
    forgetArrived(shoot)
    for (const folder of [...sources, ...destinations]) await isInPlace(folder)
    return undefined
  },
}
export type CopierTasks = typeof copierTasks
export type Copier = Pick<TaskProcess<CopierTasks>, 'run'>
