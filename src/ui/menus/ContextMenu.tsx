import { ContextMenu as ContextPrimitives, DropdownMenu as DropdownPrimitives } from 'radix-ui'
import { type ComponentProps, createContext, type ReactNode, useContext, useRef } from 'react'
import { cn } from '../cn.ts'
import { useFocusReturn } from '../keys/focusReturn.ts'
import { usePortalHost } from '../portalHost.ts'
import { ThemeRoot } from '../ThemeRoot.tsx'
import { choiceRole } from './MenuParts.tsx'

const windowEdge = 4

/** The primitives of the current menu, because the same items serve both kinds. */
const MenuPrimitivesContext = createContext<typeof ContextPrimitives | typeof DropdownPrimitives>(ContextPrimitives)

interface ContextMenuProps {
  /** The element that the menu belongs to. */
  children?: ReactNode
  /** The items of the menu. Without them, no menu opens. */
  content?: ReactNode
  contentClassName?: string
  triggerClassName?: string
  triggerStyle?: ComponentProps<'div'>['style']
  triggerId?: string
  triggerLabel?: string
  /** Uses the theme of the application. */
  themed?: boolean
  onOpenChange?: (open: boolean) => void
  /** Called when the menu has gone and the keys are back where they were. */
  onClosed?: () => void
}

/** A menu that opens with the secondary mouse button. The page around it stays usable. */
export function ContextMenu({ children, triggerId, triggerClassName, triggerStyle, ...menu }: ContextMenuProps) {
  const trigger = (
    <div id={triggerId} className={triggerClassName} style={triggerStyle}>
      {children}
    </div>
  )
  if (!menu.content) return trigger
  return (
    <ContextPrimitives.Root modal={false} onOpenChange={menu.onOpenChange}>
      <ContextPrimitives.Trigger asChild>{trigger}</ContextPrimitives.Trigger>
      <Panel {...menu} primitives={ContextPrimitives} />
    </ContextPrimitives.Root>
  )
}

/** The same menu, opened by a click on its trigger, which is a button. */
export function ClickContextMenu(props: ContextMenuProps) {
  const { children, triggerId, triggerClassName, triggerStyle, triggerLabel, ...menu } = props
  return (
    <DropdownPrimitives.Root modal={false} onOpenChange={menu.onOpenChange}>
      <DropdownPrimitives.Trigger
        id={triggerId}
        aria-label={triggerLabel}
        className={triggerClassName}
        style={triggerStyle}
      >
        {children}
      </DropdownPrimitives.Trigger>
      <Panel {...menu} primitives={DropdownPrimitives} />
    </DropdownPrimitives.Root>
  )
}

type PanelProps = ContextMenuProps & { primitives: typeof ContextPrimitives | typeof DropdownPrimitives }

const Panel = (props: PanelProps) => (
  <props.primitives.Portal container={usePortalHost()}>
    <OpenPanel {...props} />
  </props.primitives.Portal>
)

function OpenPanel({ content, contentClassName, themed, primitives, onClosed }: PanelProps) {
  // Both kinds have the same panel, but only the one that belongs to a trigger knows `align`.
  const { Content } = primitives as typeof DropdownPrimitives
  const panel = useRef<HTMLDivElement>(null)
  useFocusReturn(panel)
  return (
    <ThemeScope themed={themed}>
      <Content
        ref={panel}
        {...(primitives === DropdownPrimitives && { align: 'start' })}
        onCloseAutoFocus={event => {
          event.preventDefault()
          onClosed?.()
        }}
        collisionPadding={windowEdge}
        className={cn('context-menu-panel', contentClassName)}
      >
        <MenuPrimitivesContext value={primitives}>{content}</MenuPrimitivesContext>
      </Content>
    </ThemeScope>
  )
}

/** Applies the application's theme, or keeps that of the place where it is mounted. */
export function ThemeScope({ themed, ...props }: ComponentProps<'div'> & { themed?: boolean }) {
  return themed ? <ThemeRoot {...props} /> : <div {...props} className="contents" />
}

interface ContextSubMenuProps {
  title: ReactNode
  children: ReactNode
  contentClassName?: string
  testId?: string
}

export function ContextSubMenu({ title, children, contentClassName, testId }: ContextSubMenuProps) {
  const { Sub, SubTrigger, SubContent } = useContext(MenuPrimitivesContext)
  return (
    <Sub>
      <SubTrigger className="context-menu-item context-menu-subtrigger" data-testid={testId}>
        {title}
      </SubTrigger>
      <SubContent
        collisionPadding={windowEdge}
        className={cn('context-menu-panel context-menu-subpanel', contentClassName)}
      >
        {children}
      </SubContent>
    </Sub>
  )
}

interface ContextMenuItemProps {
  children: ReactNode
  /** Also called when the item is chosen with the keyboard. */
  onClick?: (event: Event) => void
  disabled?: boolean
  /** Tells screen readers whether the item is chosen. Its content shows the tick. */
  isChosen?: boolean
  choice?: 'radio' | 'checkbox'
  /** Whether the item deletes something. */
  isDangerous?: boolean
  className?: string
  testId?: string
}

const dangerous = 'text-voltorb dark:text-voltorb data-highlighted:bg-voltorb! data-highlighted:text-white!'

export function ContextMenuItem(props: ContextMenuItemProps) {
  const { children, onClick, disabled, isChosen, choice, isDangerous, className, testId } = props
  const { Item } = useContext(MenuPrimitivesContext)
  return (
    <Item
      {...choiceRole(isChosen, choice)}
      disabled={disabled}
      onSelect={onClick}
      className={cn('context-menu-item', isDangerous && dangerous, className)}
      data-testid={testId}
    >
      {children}
    </Item>
  )
}

export function ContextMenuSeparator() {
  return <div className="context-menu-separator" />
}
