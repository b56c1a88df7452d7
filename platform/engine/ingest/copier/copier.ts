// A separate process reads memory cards and copies from them. Each backup folder has one too.
import { answerTasks } from '../../../taskProcess.ts'
import { waitForLock } from '../../files/fileWorker/lock.ts'
import { copierTasks } from './tasks.ts'

await waitForLock()
answerTasks(copierTasks)
