// The process that reads memory cards and copies from them.
import { answerTasks } from '../../../taskProcess.ts'
import { waitForOthers } from '../../files/hand/alone.ts'
import { copierTasks } from './tasks.ts'

await waitForOthers()
answerTasks(copierTasks)
