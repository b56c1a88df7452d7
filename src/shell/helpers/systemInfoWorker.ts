// Asks the system for information about itself, which can take a second.
import * as system from 'systeminformation'
import { answerTasks } from '../../../platform/taskProcess.ts'

const systemTasks = {
  ask(name: string): unknown {
    const question = Object.hasOwn(system, name) && (system as unknown as Record<string, unknown>)[name]
    if (typeof question !== 'function') throw new Error(`The system tells nothing about "${name}"`)
    return question()
  },
}
export type SystemTasks = typeof systemTasks

answerTasks(systemTasks)
