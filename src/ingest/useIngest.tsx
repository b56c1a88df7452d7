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
  /** As it is now, for whoever has waited for an answer. */
  getState: () => IngestState
  /** Photographs of the chosen folders. */
  images: SortedImages
  /** Of them, so many are to be copied. */
  chosenCount: number
}

const IngestContext = createContext<Ingest | null>(null)

/** What has been chosen on the page around, and what follows from it. */
export const useIngest = (): Ingest => useContext(IngestContext)!

/** Begins with what is given, or with nothing, and forgets everything with its page. */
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
