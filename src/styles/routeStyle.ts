import { useSelector } from 'react-redux'
import { matchPath, useLocation, useParams } from 'react-router'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import type { RootState } from '../core/store.ts'
import { type Profile, selectProfileById } from './profiles.ts'

/** Undefined while the list is read, or when it is not in it. */
export const useRouteStyleById = (styleId: string | undefined): Profile | undefined =>
  useSelector((state: RootState) => selectProfileById(state, styleId))

/** The style that the page is about; of one that is not known (yet) the id alone. */
export function useRouteStyle(): Profile | { id: string | undefined } {
  const { id } = useParams()
  return useRouteStyleById(id) ?? { id }
}

/** With the id under which statistics know its making. */
export function useCurrentStyleIds(): [styleId: string | undefined, creationId: string | undefined] {
  const { id } = useParams()
  return [id, useSelector(({ profiles }: RootState) => (id ? profiles.creationIds[id] : undefined))]
}

export function useStyleFilterAnalytics(): (filter: string) => void {
  const [style_id, style_creation_id] = useCurrentStyleIds()
  return filter => trackAnalyticsEvent({ topic: 'style_filter_used', data: { style_id, style_creation_id, filter } })
}

export const useIsStyleModificationRoute = (): boolean =>
  !!matchPath('/profiles/modify/:id/catalog-selection', useLocation().pathname)
