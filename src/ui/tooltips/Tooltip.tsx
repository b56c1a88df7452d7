import { type ComponentProps, type MouseEvent, type ReactNode, useRef, useState } from 'react'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { type Alignment, type BubbleProps, type Orientation, TooltipBubble } from './TooltipBubble.tsx'

export interface TooltipProps
  extends Omit<ComponentProps<'div'>, 'children'>,
    Partial<
      Pick<
        BubbleProps,
        | 'arrowInset'
        | 'arrowOffset'
        | 'transverseOffset'
        | 'transitionDelayClass'
        | 'contentContainerClassName'
        | 'shortcut'
        | 'onVisible'
      >
    > {
  children?: ReactNode
  text?: ReactNode
  orientation?: Orientation
  alignment?: Alignment
  hideOnClick?: boolean
  hideOnWheel?: boolean
  disabled?: boolean
  /** Types of guidance prompts that replace the tooltip while they are on screen. */
  disableWhenPromptsShowing?: string | readonly string[]
  beforeHide?: () => void
}

/** Shows a text beside its content when the pointer rests on it. */
export function Tooltip({
  text,
  shortcut,
  orientation = 'below',
  alignment = 'center',
  arrowOffset,
  arrowInset,
  transverseOffset,
  hideOnClick,
  hideOnWheel,
  disabled,
  disableWhenPromptsShowing = [],
  transitionDelayClass,
  contentContainerClassName,
  onVisible,
  beforeHide,
  className,
  children,
  ...props
}: TooltipProps) {
  const host = useRef<HTMLDivElement>(null)
  /** Whether the pointer is over the content. Once hidden, the tooltip stays away until the pointer has left. */
  const isHovering = useRef(false)
  const [isShown, setShown] = useState(false)

  const prompt = useUiHost().useShownPrompt()
  const isActive = !disabled && !(prompt && [disableWhenPromptsShowing].flat().includes(prompt))
  if (isShown && !isActive) setShown(false)

  function handleMove(event: MouseEvent<HTMLDivElement>) {
    props.onMouseMove?.(event)
    if (isHovering.current || !isActive) return
    isHovering.current = true
    setShown(true)
  }
  function handleLeave(event: MouseEvent<HTMLDivElement>) {
    props.onMouseLeave?.(event)
    beforeHide?.()
    isHovering.current = false
    setShown(false)
  }
  function handlePress(event: MouseEvent<HTMLDivElement>) {
    props.onMouseDown?.(event)
    const opensMenu = event.button === 2 // the tooltip would lie over the menu
    if (hideOnClick || opensMenu) setShown(false)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches the pointer; the control is its content
    <div
      {...props}
      ref={host}
      className={cn('flex', className)}
      onMouseMove={handleMove}
      onMouseLeave={handleLeave}
      onMouseDown={handlePress}
    >
      {children}
      {isShown && isActive && text && host.current && (
        <TooltipBubble
          hostElement={host.current}
          orientation={orientation}
          alignment={alignment}
          text={text}
          shortcut={shortcut}
          arrowOffset={arrowOffset}
          arrowInset={arrowInset}
          transverseOffset={transverseOffset}
          transitionDelayClass={transitionDelayClass}
          contentContainerClassName={contentContainerClassName}
          hideOnWheel={hideOnWheel}
          onVisible={onVisible}
          onHide={() => setShown(false)}
        />
      )}
    </div>
  )
}
