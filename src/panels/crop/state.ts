/*
 * Holds the crop being edited, its chosen ratio and the size of the picture on screen, apart from
 * the crop stored with the image. The reducers only replace single values; rules such as keeping
 * ratio and lock in step belong to the callers in editing.ts.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { Crop } from '../../../platform/engine/contract.ts'
import type { Size } from '../../core/geometry.ts'

declare module '../../core/store.ts' {
  // Merges into the store's own type. The key must equal the slice name, because the generated
  // selectors read state.crop.
  interface RootState {
    crop: CropState
  }
}

interface CropState {
  /** The key of one of the offered ratios. */
  aspectRatio: string | null
  isAspectRatioLocked: boolean
  currentCrop: Crop | null
  /** The size at which the whole photograph is shown while it is cropped. */
  picture: Size | null
}
/**
 * With no ratio chosen yet, chosenRatio reads the null as "custom".
 */
const initialState: CropState = { aspectRatio: null, isAspectRatioLocked: true, currentCrop: null, picture: null }

export const crop = createSlice({
  name: 'crop',
  initialState,
  reducers: {
    updateCropAspectRatio(state, { payload }: PayloadAction<{ value: string | null }>) {
      state.aspectRatio = payload.value
    },
    setCurrentCrop(state, { payload }: PayloadAction<{ crop: Crop | null }>) {
      state.currentCrop = payload.crop
    },
    // While this is null, cropFrame returns null and levelling or choosing a ratio does nothing.
    setCropPicture(state, { payload }: PayloadAction<Size | null>) {
      state.picture = payload
    },
    setAspectRatioLock(state, { payload }: PayloadAction<{ value: boolean }>) {
      state.isAspectRatioLocked = payload.value
    },
  },
  selectors: {
    selectCropAspectRatio: state => state.aspectRatio,
    selectIsAspectRatioLocked: state => state.isAspectRatioLocked,
    selectCurrentCrop: state => state.currentCrop,
    selectCropPicture: state => state.picture,
  },
})
export const { updateCropAspectRatio, setCurrentCrop, setCropPicture, setAspectRatioLock } = crop.actions
export const { selectCropAspectRatio, selectIsAspectRatioLocked, selectCurrentCrop, selectCropPicture } = crop.selectors
