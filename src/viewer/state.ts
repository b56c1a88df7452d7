import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { Size } from '../core/geometry.ts'
import type { LoadedImage } from '../pictures/model/view.ts'

declare module '../core/store.ts' {
  interface RootState {
    draw: DrawState
  }
}

/** What is known of the large picture. It is drawn before the store is updated, and its pixels are not in the store. */
interface DrawState {
  /** Size in layout pixels of the panel or of full screen, whichever shows the picture. */
  mainPanelSize: Size
  isResizing: boolean
  loadedAsset: LoadedImage | null
  styledRenderPending: boolean
}

const initialState: DrawState = {
  mainPanelSize: { width: 0, height: 0 },
  isResizing: false,
  loadedAsset: null,
  styledRenderPending: false,
}

export const draw = createSlice({
  name: 'draw',
  initialState,
  reducers: {
    drawn: (state, { payload }: PayloadAction<Partial<DrawState>>) => ({ ...state, ...payload }),
  },
})
export const { drawn } = draw.actions
