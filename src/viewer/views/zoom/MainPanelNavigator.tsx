import { useSelector } from 'react-redux'
import type { Asset } from '../../../images/model/image.ts'
import { visiblePart } from '../../../pictures/model/view.ts'
import { StyledThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { type PanPosition, withoutMargin } from '../../model/zoom.ts'
import { selectMainPanelSize } from '../../select.ts'
import { panTo, zoomToScale } from '../../zoom.ts'
import { selectEffectiveZoomPreset, selectOfferedZoomPresets } from '../../zoomView.ts'
import { PanZoomImage } from './PanZoomImage.tsx'

/** Shows the whole photograph in a corner while a part of it is enlarged. */
export function MainPanelNavigator({ image, pan }: { image: Asset; pan: PanPosition }) {
  const offered = useSelector(selectOfferedZoomPresets)
  const scale = useSelector(selectEffectiveZoomPreset)
  const room = useSelector(selectMainPanelSize)
  const rect = withoutMargin(pan)
  return (
    <PanZoomImage
      picture={<StyledThumbnail image={image} />}
      aspect={rect.width / rect.height}
      visible={visiblePart(rect, room)}
      scale={scale}
      smallest={offered[0]!}
      largest={offered.at(-1)!}
      onPan={panTo}
      onZoom={zoomToScale}
    />
  )
}
