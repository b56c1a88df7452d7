/*
 * Shows a floating panel next to its host element, rendered in a portal and kept inside the
 * window. MenuPopup owns the wrapper around the host and mounts Popup only while open, so each
 * opening starts with fresh state. Popup positions itself against that wrapper, collects the menu
 * items from the DOM after it renders, and hands them to the arrow-key and typeahead hooks.
 * Closing goes back through setOpen, since the caller holds the open state. Nested popups join the
 * FloatingTree of the outermost one.
 */
import {
  autoUpdate,
  FloatingFocusManager,
  FloatingNode,
  FloatingTree,
  flip,
  offset as offsetBy,
  type Placement,
  shift,
  size,
  useDismiss,
  useFloating,
  useFloatingNodeId,
  useFloatingParentNodeId,
  useInteractions,
  useListNavigation,
  useTypeahead,
} from '@floating-ui/react'
import { type ComponentProps, type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { cn } from '../cn.ts'
import { useFocusReturn } from '../keys/focusReturn.ts'
import { isEditableElement } from '../keys/textFields.ts'
import { usePortalHost } from '../portalHost.ts'
import { useScrollFadeMask } from '../scrolling/useScrollFadeMask.ts'
import { ThemeRoot } from '../ThemeRoot.tsx'

/** The layer of menus in the title bar, which dialogs cover. */
export const menuPopupZIndex = 1002

export interface MenuPopupProps {
  open: boolean
  setOpen: (open: boolean) => void
  /** With "listbox", the keyboard stays with the host. */
  role?: 'menu' | 'listbox' | 'dialog'
  /** Whether the popup gets the keys. One that opens by itself must not: its keys go on to the photographs. */
  takesKeys?: boolean
  /**
   * Lands on the popup element itself, so that a host can name it in aria-controls.
   */
  id?: string
  label?: string
  /** The element that the popup belongs to. */
  host: ReactNode
  placement?: Placement
  offset?: number
  zIndex?: number
  /** Makes the popup as wide as the host. */
  matchWidth?: boolean
  /** The popup never extends beyond the window. What does not fit can be scrolled. */
  maxHeight?: number
  rootClassName?: string
  rootStyle?: CSSProperties
  popupClassName?: string
  popupStyle?: CSSProperties
  children: ReactNode
}

/** A popup, which may contain others. Closing one leaves those around it open. */
export function MenuPopup({ open, host, rootClassName, rootStyle, ...popup }: MenuPopupProps) {
  // State rather than a ref: storing the wrapper causes another render, which a popup that is open
  // from the start needs, because Popup cannot mount before its reference element exists.
  const [root, setRoot] = useState<HTMLDivElement | null>(null)
  const isInMenu = useIsInMenu()
  const shown = open && root && <Popup root={root} {...popup} />
  return (
    <div ref={setRoot} className={rootClassName} style={rootStyle}>
      {host}
      {isInMenu ? shown : <FloatingTree>{shown}</FloatingTree>}
    </div>
  )
}
/**
 * FloatingNode supplies this id through React context, which crosses portals. It is null outside
 * any popup, so only an outermost popup creates a tree.
 */
export const useIsInMenu = () => useFloatingParentNodeId() !== null

function Popup({
  root,
  setOpen,
  role = 'menu',
  takesKeys = role !== 'listbox',
  id,
  label,
  placement = 'bottom-start',
  offset = 0,
  zIndex = menuPopupZIndex,
  matchWidth,
  maxHeight = Number.POSITIVE_INFINITY,
  popupClassName,
  popupStyle,
  children,
}: Omit<MenuPopupProps, 'open' | 'host'> & { root: HTMLElement }) {
  const nodeId = useFloatingNodeId()
  const { refs, floatingStyles, context } = useFloating({
    nodeId,
    open: true,
    onOpenChange: setOpen,
    placement,
    strategy: 'fixed',
    elements: { reference: root },
    whileElementsMounted: autoUpdate,
    middleware: [
      offsetBy(offset),
      flip({ padding: 4 }),
      shift({ padding: 4 }),
      size({
        padding: 4,
        // Takes the smaller of the limit and the free space: with maxHeight 300 and 220 pixels
        // available, the popup gets 220px. With the infinite default, the free space alone
        // decides.
        apply({ rects, availableHeight, elements }) {
          const { style } = elements.floating
          if (matchWidth) style.width = `${rects.reference.width}px`
          style.maxHeight = `${Math.min(maxHeight, availableHeight)}px`
        },
      }),
    ],
  })

  useFocusReturn(refs.floating, takesKeys)

  const isMenu = role === 'menu'
  const items = useRef<HTMLElement[]>([])
  const texts = useRef<string[]>([])
  const [activeIndex, setActiveIndex] = useState<number | null>(null)
  // Has no dependency list, so both lists are rebuilt after each render of Popup and follow
  // changed children. Their indexes must match, because activeIndex points into both. The prefix
  // selector also finds menuitemradio and menuitemcheckbox.
  useLayoutEffect(() => {
    items.current = [...(refs.floating.current?.querySelectorAll<HTMLElement>('[role^=menuitem]') ?? [])]
    texts.current = items.current.map(item => item.textContent)
  })
  const { getFloatingProps } = useInteractions([
    useDismiss(context),
    useListNavigation(context, {
      enabled: isMenu,
      listRef: items,
      activeIndex,
      onNavigate: setActiveIndex,
      loop: true,
    }),
    useTypeahead(context, { enabled: isMenu, listRef: texts, activeIndex, onMatch: setActiveIndex }),
  ])

  // The tabIndex of -1 lets the panel take the initial focus without being a stop for Tab.
  const popupProps = getFloatingProps({ id, role, 'aria-label': label, tabIndex: -1 })
  const { scrollRef, onScroll, fadeMaskStyle } = useScrollFadeMask()
  const portalHost = usePortalHost()
  if (!portalHost) return null
  return createPortal(
    <FloatingNode id={nodeId}>
      <FloatingFocusManager
        context={context}
        modal={false}
        disabled={!takesKeys}
        initialFocus={refs.floating}
        returnFocus={false}
        visuallyHiddenDismiss={false}
      >
        <ThemeRoot>
          <div
            {...leavingTextFields(popupProps)}
            ref={refs.setFloating}
            data-hears-escape
            style={{ ...floatingStyles, zIndex, ...popupStyle }}
            className={cn(
              'flex min-w-32 flex-col rounded-sm bg-white text-gumboot shadow-help outline-none',
              'dark:bg-kahu dark:text-arcticFox',
              popupClassName,
            )}
          >
            <div
              ref={scrollRef}
              onScroll={onScroll}
              style={fadeMaskStyle}
              className="show-scrollbar-on-hover flex min-h-0 flex-col overflow-y-auto py-1"
            >
              {children}
            </div>
          </div>
        </ThemeRoot>
      </FloatingFocusManager>
    </FloatingNode>,
    portalHost,
  )
}

/** Lets text fields in a menu keep their keys, except for those that lead to the entries. */
function leavingTextFields({ onKeyDown, ...props }: ComponentProps<'div'>): ComponentProps<'div'> {
  return {
    ...props,
    // Typing "a" in a text field of the popup does not reach the menu's handler, so typeahead
    // cannot jump to an entry, while ArrowDown still gets to the list navigation.
    onKeyDown(event) {
      const leads = event.key === 'ArrowUp' || event.key === 'ArrowDown'
      if (leads || !isEditableElement(event.target)) onKeyDown?.(event)
    },
  }
}
