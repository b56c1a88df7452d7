// A separate process writes side files: one with hundreds of masks takes long, and a drive may hang.
import { answerTasks } from '../../taskProcess.ts'
import { sideFileTasks } from './tasks.ts'

answerTasks(sideFileTasks)
