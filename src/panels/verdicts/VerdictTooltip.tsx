import type { ReactNode } from 'react'
import type { Asset } from '../../images/model/image.ts'
import { Tooltip, type TooltipProps } from '../../ui/tooltips/Tooltip.tsx'
import { useVerdict } from './useVerdict.ts'
import { FirstPassPlusText, FirstPassText } from './VerdictText.tsx'

interface VerdictTooltipProps extends Pick<TooltipProps, 'orientation' | 'alignment' | 'disabled' | 'className'> {
  image: Asset
  /** Shown before the text if the tooltip's element is not a badge itself. */
  badge?: ReactNode
  children: ReactNode
}

/** A tooltip that explains the verdict in one line. Its text is created when the pointer rests there. */
export const VerdictTooltip = ({ image, badge, children, ...tooltip }: VerdictTooltipProps) => (
  <Tooltip
    text={
      badge ? (
        <span className="inline-flex items-center gap-2 align-top">
          {badge}
          <span>
            <VerdictLine image={image} />
          </span>
        </span>
      ) : (
        <VerdictLine image={image} />
      )
    }
    arrowOffset={2}
    transitionDelayClass="delay-100"
    hideOnWheel
    contentContainerClassName="max-w-[300px]!"
    {...tooltip}
  >
    {children}
  </Tooltip>
)

export function VerdictLine({
  image,
  place = 'tooltip',
}: {
  image: Asset
  place?: 'tooltip' | 'explainer' | 'infoPanel'
}) {
  const { type, isInHighlightScene, scene } = useVerdict(image)
  if (!type) return <FirstPassText place={place} image={image} scene={scene} />
  return (
    <FirstPassPlusText
      place={place}
      image={image}
      type={type}
      isInHighlightScene={isInHighlightScene}
      sceneSize={scene?.totalSize ?? 1}
    />
  )
}
