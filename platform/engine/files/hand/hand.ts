// The process that does the engine's work on the photographer's drives.
import { answerTasks } from '../../../taskProcess.ts'
import { waitForOthers } from './alone.ts'
import { handTasks } from './tasks.ts'

await waitForOthers()
answerTasks(handTasks)
