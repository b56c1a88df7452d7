import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { Size } from '../core/geometry.ts'
import type { Rotation } from '../images/model/image.ts'

declare module '../core/store.ts' {
  interface RootState {
    draw: DrawState
  }
}

/** What is known of the large picture. It is drawn before the store hears of it, and its pixels stay outside. */
export interface DrawState {
  /** In layout pixels, of the panel or of full screen: whichever shows the picture. */
  mainPanelSize: Size
  isResizing: boolean
  loadedAsset: LoadedPicture | null
  styledRenderPending: boolean
}

export interface LoadedPicture {
  imageId: string
  /** `full` has each pixel of the photograph. */
  type: 'thumb' | 'preview' | 'full'
  /** Of the photograph as it is shown, cropped and turned, in its own pixels. */
  size: Size
  /** Of the whole photograph as the file holds it. */
  storedSize: Size
  /** From there to the photograph as it is shown: the file may tell it before its record does. */
  rotation: Rotation
  /** A sharper picture for this view is on its way. */
  awaitsBetter: boolean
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
