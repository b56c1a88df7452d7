// A separate process reads memory cards and copies from them. Each backup folder has one too.
import { answerTasks } from '../../../taskProcess.ts'
import { waitForOthers } from '../../files/hand/alone.ts'
import { copierTasks } from './tasks.ts'

await waitForOthers()
answerTasks(copierTasks)
