// The file worker: a process of its own that works on the photographer's files. A drive may hang, and would stop the
// engine.
import { answerTasks } from '../../../taskProcess.ts'
import { waitForLock } from './lock.ts'
import { fileWorkerTasks } from './tasks.ts'

await waitForLock()
answerTasks(fileWorkerTasks)
