/*
 * Takes the style ID from the route and finds its creation ID in the Redux store; without a route
 * ID, both are undefined.
 */
import { useSelector } from 'react-redux'
import { useParams } from 'react-router'
import type { RootState } from '../core/store.ts'

export function useCurrentStyleIds(): [styleId: string | undefined, creationId: string | undefined] {
  const { id } = useParams()
  return [id, useSelector(({ profiles }: RootState) => (id ? profiles.creationIds[id] : undefined))]
}
