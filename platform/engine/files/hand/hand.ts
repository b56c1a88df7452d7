// The file worker: a process of its own that works on the photographer's files. A drive may hang, and would stop the engine.
import { answerTasks } from '../../../taskProcess.ts'
import { waitForOthers } from './alone.ts'
import { handTasks } from './tasks.ts'

await waitForOthers()
answerTasks(handTasks)
