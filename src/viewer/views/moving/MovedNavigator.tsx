import { useSyncExternalStore } from 'react'
import type { Size } from '../../../core/geometry.ts'
import type { Asset } from '../../../images/model/image.ts'
import { visiblePart } from '../../../pictures/model/view.ts'
import { previews } from '../../../pictures/stage.ts'
import { usePictureState } from '../../../pictures/views/usePictureState.ts'
import { StyledThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { contentOffset, type ZoomBounds } from '../../model/panZoom.ts'
import { PanZoomImage } from '../zoom/PanZoomImage.tsx'
import type { MovableView } from './movableView.ts'

interface MovedNavigatorProps {
  image: Asset
  view: MovableView
  /** The size of the area in which the photograph is seen. */
  room: Size
  bounds: ZoomBounds
  onActive?: (isPressed: boolean) => void
}

/** Shows the whole photograph small, and marks the part that is visible. */
export function MovedNavigator({ image, view, room, bounds, onActive }: MovedNavigatorProps) {
  const { position, zoom } = useSyncExternalStore(view.subscribe, view.getSnapshot)
  usePictureState(previews, image) // renders again when its size is known
  const size = previews.getAny(image.id)?.size
  if (!size) return null
  const content = { width: size.width * zoom, height: size.height * zoom }
  return (
    <PanZoomImage
      picture={<StyledThumbnail image={image} />}
      aspect={size.width / size.height}
      visible={visiblePart({ ...contentOffset(position, room, content), ...content }, room)}
      scale={zoom}
      smallest={bounds.min}
      largest={bounds.max}
      onPan={position => view.change({ position })}
      onZoom={zoom => view.change({ zoom })}
      onActive={onActive}
    />
  )
}
