import { SCAN_PROBLEMS } from '../../../platform/engine/contract.ts'
import { type RequestError, toEngineErrorItems } from '../../clients/engine/result.ts'
import { platform } from '../../core/platform.ts'

/** Why the engine does not take a folder for that of a shoot; nothing for other failures. */
export function sourceProblem(error: RequestError): keyof typeof SOURCE_PROBLEM_TEXTS | undefined {
  const told = toEngineErrorItems(error)
  const title = 'items' in told && told.items[0]?.title
  return (['nothingFound', 'unreadable', 'otherShoot'] as const).find(problem => SCAN_PROBLEMS[problem] === title)
}

/** What the photographer reads of it. */
export const SOURCE_PROBLEM_TEXTS = {
  nothingFound: 'projects.folderWithoutPhotos',
  /** macOS asks once whether a folder may be read, and never again. */
  unreadable: platform === 'macOS' ? 'projects.folderUnreadable.macOS' : 'projects.folderUnreadable',
  otherShoot: 'projects.folderOfOtherShoot',
} as const
