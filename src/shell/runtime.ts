import path from 'node:path'
import { createRuntime } from '../../platform/runtime/runtime.ts'
import { applicationName, protocol } from './environment.ts'

/** The links and files to open. Paths are absolute, because another instance with another folder may open them. */
export const startArguments = process.argv
  .slice(2)
  .map(argument => (argument.startsWith(`${protocol}:`) ? argument : path.resolve(argument)))

/** The desktop runtime under the application. */
export const runtime = createRuntime({
  name: applicationName,
  userData: process.env.APP_DATA_PATH && path.resolve(process.env.APP_DATA_PATH),
  args: startArguments,
})
