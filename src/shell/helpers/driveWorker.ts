// Works on the photographer's drives.
import { setPriority } from 'node:os'
import { answerTasks } from '../../../platform/taskProcess.ts'
import { driveTasks } from './driveTasks.ts'

if (process.platform !== 'win32') setPriority(5) // as the engine: no key waits for thousands of files on their way
answerTasks(driveTasks)
