import { type FileProblem, SCAN_PROBLEMS } from '../contract.ts'
import { isDiskFull } from '../requests/refusal.ts'

const problems: Record<string, FileProblem> = {
  EACCES: 'locked',
  EBUSY: 'locked',
  ECHANGED: 'changed',
  EEXIST: 'nameTaken',
  ENOENT: 'missing',
  EPERM: 'locked',
  EROFS: 'locked',
}

/** Returns why something could not be done with files. The page has a text for each problem. */
export function problemOf(error: unknown): FileProblem {
  if (isDiskFull(error)) return 'diskFull'
  const { code = '', message } = error as NodeJS.ErrnoException
  return message === SCAN_PROBLEMS.folderAway ? 'folderAway' : (problems[code] ?? 'unknown')
}

export interface Failure {
  problem: FileProblem
  detail: string
}
export function asFailure(error: unknown): Failure {
  return { problem: problemOf(error), detail: String(error) }
}

/** Another program has given the name of this photograph to another one. */
export class ChangedPhotograph extends Error {
  readonly code = 'ECHANGED'
  override message = 'Another program has given the name of this photograph to another one'
}
export const CHANGED: Failure = asFailure(new ChangedPhotograph())
