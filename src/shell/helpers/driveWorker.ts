// This process works on the photographer's drives.
import { setPriority } from 'node:os'
import { answerTasks } from '../../../platform/taskProcess.ts'
import { driveTasks } from './driveTasks.ts'

// the engine's priority, so that key presses need not wait for thousands of files
if (process.platform !== 'win32') setPriority(5)
answerTasks(driveTasks)
