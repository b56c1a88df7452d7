import { useCallback, useEffect, useRef } from 'react'
import { track } from '../../../analytics/events/track.ts'
import { request } from '../../../clients/engine/request.ts'
import { toStyleRef } from '../../../clients/engine/toStyleRef.ts'
import type { Point } from '../../../core/geometry.ts'
import { appStore } from '../../../core/store.ts'
import { selectActiveImageId } from '../../../images/select.ts'
import { neighboursOf } from '../../model/neighbours.ts'
import {
  selectActiveProjectAppliedPresetIds,
  selectAvailableArtistPresets,
  selectAvailableCorePresets,
  selectAvailablePersonalPresets,
} from '../../select.ts'
import { noPresetId, preEditActions } from '../../state.ts'

const REST_MS = 120
/** A resting hand moves the mouse less than this. The next card is further away. */
const STILL_PX = 6
export type PresetSection = 'applied' | 'personal' | 'core' | 'marketplace'

/**
 * Shows the preset on which the pointer rests, not those that it only passes. When a click or a key ends the preview
 * while the pointer stays, the card under it waits until the pointer moves.
 */
export function usePresetPreview() {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const tried = useRef({ imageId: '', styleIds: new Set<string>() })
  const pointer = useRef<Point>(null)

  /** Without a position, the keyboard has reached the preset. */
  const show = useCallback((styleId: string, section: PresetSection, at?: Point) => {
    const before = appStore.getState()
    const { hoveredStyleId } = before.preEdit
    if (at && hoveredStyleId === null && isStill(at, pointer.current)) return
    if (at) pointer.current = at
    clearTimeout(timer.current)
    if (hoveredStyleId === styleId) return
    const imageId = selectActiveImageId(before)
    timer.current = setTimeout(() => {
      const now = appStore.getState()
      if (now.preEdit !== before.preEdit || selectActiveImageId(now) !== imageId) return
      appStore.dispatch(preEditActions.setHoveredStyleId(styleId))
      const state = appStore.getState()
      if (imageId && styleId !== noPresetId && !selectActiveProjectAppliedPresetIds(state).includes(styleId)) {
        if (tried.current.imageId !== imageId) tried.current = { imageId, styleIds: new Set() }
        if (tried.current.styleIds.add(styleId).size > 1) prepareNeighbours(imageId, styleId)
      }
      track('pre_edit_preset_hovered', { style_id: styleId === noPresetId ? null : styleId, section })
    }, REST_MS)
  }, [])
  /** If the pointer has not moved, it was the card that went away. */
  const end = useCallback((at?: Point) => {
    clearTimeout(timer.current)
    if (at && !isStill(at, pointer.current)) pointer.current = null
    if (appStore.getState().preEdit.hoveredStyleId !== null) appStore.dispatch(preEditActions.setHoveredStyleId(null))
  }, [])
  useEffect(() => () => end(), [end])
  return { show, end }
}

const isStill = (at: Point, from: Point | null) => !!from && Math.hypot(at.x - from.x, at.y - from.y) < STILL_PX

/**
 * Somebody who tries several presets usually continues with the neighbours. This is only a hint to the engine, so
 * nothing waits for it.
 */
function prepareNeighbours(imageId: string, styleId: string): void {
  const state = appStore.getState()
  const offered = [
    ...selectAvailablePersonalPresets(state),
    ...selectAvailableCorePresets(state),
    ...selectAvailableArtistPresets(state),
  ]
  const near = neighboursOf(offered, ({ id }) => id === styleId)
  const styles = near.map(({ id, modelId }) => toStyleRef({ styleId: id, modelId }))
  if (styles.length) void request('prepareStyles', { body: { asset_id: imageId, styles } })
}
