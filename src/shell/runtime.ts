import { existsSync } from 'node:fs'
import path from 'node:path'
import { createRuntime } from '../../platform/runtime/runtime.ts'
import { applicationName, protocol } from './environment.ts'

/** The desktop under the application. */
export const runtime = createRuntime({
  name: applicationName,
  userData: process.env.APP_DATA_PATH && path.resolve(process.env.APP_DATA_PATH),
  // Another instance may take the arguments over, and it has another working folder.
  args: process.argv.slice(2).map(argument => {
    const isLink = argument.startsWith(`${protocol}:`)
    return !isLink && existsSync(argument) ? path.resolve(argument) : argument
  }),
})
