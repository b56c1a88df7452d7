import { matchPath } from 'react-router'
import { routes } from '../../core/routes.ts'
import type { Profile } from '../../styles/profiles.ts'

const learningAnew: readonly Profile['status'][] = ['resubmitted', 'reprocessing', 'retraining', 'reuploading']

/** Returns the route of a style's tab: the builder or the training progress. `left` is the route it showed last. */
export function styleTabRoute({ id, status }: Pick<Profile, 'id' | 'status'>, left: string | null): string {
  const isModified = !!left && !!matchPath(routes.profileModification, left.split('?')[0]!)
  if (isModified && !learningAnew.includes(status)) return left
  const route = status === 'incomplete' ? routes.newProfileCatalogSelection : routes.newProfileTraining
  return route.replace(':id', id)
}
