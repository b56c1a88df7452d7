// Works on the photographer's drives.
import { answerTasks } from '../../../platform/taskProcess.ts'
import { driveTasks } from './driveTasks.ts'

answerTasks(driveTasks)
