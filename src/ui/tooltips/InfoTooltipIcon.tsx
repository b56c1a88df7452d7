/*
 * Draws an icon as inline SVG inside a Tooltip and fills it while the pointer is over it. The
 * hover state here serves only the colours; Tooltip decides by itself whether the text is shown.
 * InfoTooltip is the same icon with a translated text and a fixed layout.
 */
import { type ReactNode, useState } from 'react'
import { cn } from '../cn.ts'
import type { PlainMessageId } from '../locales/messages.ts'
import { useTranslation } from '../locales/useTranslation.ts'
import { Tooltip, type TooltipProps } from './Tooltip.tsx'

interface InfoTooltipIconProps
  extends Pick<
    TooltipProps,
    'orientation' | 'alignment' | 'arrowOffset' | 'className' | 'contentContainerClassName' | 'transitionDelayClass'
  > {
  text: ReactNode
  /**
   * Width and height in pixels; the drawing scales with it, since its coordinates refer to the 14
   * by 14 viewBox.
   */
  size?: number
}

/** An "i" that explains what stands beside it. */
export function InfoTooltipIcon({ size = 14, ...tooltip }: InfoTooltipIconProps) {
  // Tooltip calls beforeHide when the pointer leaves, but not when Escape hides the bubble, so the
  // icon then stays filled until the pointer has gone.
  const [isHovered, setHovered] = useState(false)
  return (
    <Tooltip {...tooltip} onMouseEnter={() => setHovered(true)} beforeHide={() => setHovered(false)}>
      <svg width={size} height={size} viewBox="0 0 14 14" aria-hidden="true">
        <circle
          cx="7"
          cy="7"
          r="6.5"
          className={cn(
            isHovered
              ? 'fill-stealthBomber stroke-stealthBomber dark:fill-arcticFox dark:stroke-arcticFox'
              : 'fill-none stroke-robotFriend',
          )}
        />
        <path
          d="M7.4 6.1 6.6 10.4M7.7 3.9h0"
          strokeWidth="1.4"
          strokeLinecap="round"
          className={isHovered ? 'stroke-arcticFox dark:stroke-stealthBomber' : 'stroke-robotFriend'}
        />
      </svg>
    </Tooltip>
  )
}

/** Explains a setting with one of the translated texts. */
export function InfoTooltip({ tooltipId }: { tooltipId: PlainMessageId }) {
  const { t } = useTranslation()
  return (
    <InfoTooltipIcon text={t(tooltipId)} size={12} orientation="right" contentContainerClassName="max-w-[300px]!" />
  )
}
