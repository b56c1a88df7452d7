import { ContextMenu as ContextPrimitives, DropdownMenu as DropdownPrimitives } from 'radix-ui'
import { type ComponentProps, createContext, type ReactNode, useContext, useRef } from 'react'
import { cn } from '../cn.ts'
import { useKeysComeBack } from '../keys/nextKey.ts'
import { usePortalHost } from '../portalHost.ts'
import { ThemeRoot } from '../ThemeRoot.tsx'
import { choiceRole } from './MenuParts.tsx'

const windowEdge = 4

/** The same items serve both kinds of menu. */
const MenuPrimitivesContext = createContext<typeof ContextPrimitives | typeof DropdownPrimitives>(ContextPrimitives)

export interface ContextMenuProps {
  /** What the menu belongs to. */
  children?: ReactNode
  /** Its items. Without them no menu opens. */
  content?: ReactNode
  contentClassName?: string
  triggerClassName?: string
  triggerStyle?: ComponentProps<'div'>['style']
  triggerId?: string
  triggerLabel?: string
  /** Gives the menu the theme of the application. */
  themed?: boolean
  onOpenChange?: (open: boolean) => void
  /** When the menu is gone, and the keys are back where they were. */
  onClosed?: () => void
}

/** Opens with the secondary mouse button. The page around it stays usable. */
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

/** The same menu, opened by a click: its trigger is a button. */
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
  // Both kinds have the same panel; only the one that hangs on a trigger knows `align`.
  const { Content } = primitives as typeof DropdownPrimitives
  const panel = useRef<HTMLDivElement>(null)
  useKeysComeBack(panel)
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

/** The theme of the application, or that of the place where it is mounted. */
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
  /** Also when it is chosen with the keyboard. */
  onClick?: (event: Event) => void
  disabled?: boolean
  /** For screen readers: its content shows the tick. */
  isChosen?: boolean
  choice?: 'radio' | 'checkbox'
  /** It deletes something. */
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
