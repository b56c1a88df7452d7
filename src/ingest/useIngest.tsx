import type { UnknownAction } from '@reduxjs/toolkit'
import {
  createContext,
  type Dispatch,
  type ReactNode,
  useCallback,
  useContext,
  useMemo,
  useReducer,
  useRef,
} from 'react'
import { activeImages, countMarked, type SortedImages, sortedImages } from './model/selection.ts'
import { type IngestState, ingestInitialState, ingestReducer } from './state.ts'

interface Ingest {
  state: IngestState
  dispatch: Dispatch<UnknownAction>
  /** Returns the latest state, even after waiting for an answer. */
  getState: () => IngestState
  /** The photographs of the chosen folders. */
  images: SortedImages
  /** The number of these that will be copied. */
  chosenCount: number
}

const IngestContext = createContext<Ingest | null>(null)

/** Returns the choices on the current page, and what is derived from them. */
export const useIngest = (): Ingest => useContext(IngestContext)!

/** Holds the choices of one page, starting with `initial`. They are lost when the page closes. */
export function IngestProvider({ initial, children }: { initial?: IngestState; children: ReactNode }) {
  const [state, dispatch] = useReducer(ingestReducer, initial ?? ingestInitialState)
  const latest = useRef(state)
  latest.current = state
  const getState = useCallback(() => latest.current, [])
  const { origins, sortDirection, marks } = state
  const active = useMemo(() => activeImages(origins), [origins])
  const images = useMemo(() => sortedImages(active, sortDirection), [active, sortDirection])
  const chosenCount = useMemo(() => countMarked(active, marks), [active, marks])
  const value = useMemo(
    () => ({ state, dispatch, getState, images, chosenCount }),
    [state, getState, images, chosenCount],
  )
  return <IngestContext value={value}>{children}</IngestContext>
}
