import { useSelector } from 'react-redux'
import { matchPath, useLocation, useParams } from 'react-router'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import type { RootState } from '../core/store.ts'
import { type Profile, selectProfileById } from './profiles.ts'

/** Returns undefined while the list loads, or when the style is not in it. */
export const useRouteStyleById = (styleId: string | undefined): Profile | undefined =>
  useSelector((state: RootState) => selectProfileById(state, styleId))

/** Returns the style that the page is about, or only its id while the style is not known. */
export function useRouteStyle(): Profile | { id: string | undefined } {
  const { id } = useParams()
  return useRouteStyleById(id) ?? { id }
}

/** Returns the style's id and the id that statistics use for its creation. */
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
