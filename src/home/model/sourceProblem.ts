import { SCAN_PROBLEMS } from '../../../platform/engine/contract.ts'
import { type RequestError, toEngineErrorItems } from '../../clients/engine/result.ts'
import { platform } from '../../core/platform.ts'

/** Returns why the engine rejects a folder for a shoot, or undefined for other errors. */
export function sourceProblem(error: RequestError): keyof typeof SOURCE_PROBLEM_TEXTS | undefined {
  const result = toEngineErrorItems(error)
  const title = 'items' in result && result.items[0]?.title
  return (['nothingFound', 'unreadable', 'otherShoot'] as const).find(problem => SCAN_PROBLEMS[problem] === title)
}

/** The texts that tell the photographer why. */
export const SOURCE_PROBLEM_TEXTS = {
  nothingFound: 'projects.folderWithoutPhotos',
  /** macOS asks only once for permission to read a folder. */
  unreadable: platform === 'macOS' ? 'projects.folderUnreadable.macOS' : 'projects.folderUnreadable',
  otherShoot: 'projects.folderOfOtherShoot',
} as const
