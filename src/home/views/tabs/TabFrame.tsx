/*
 * Gives every tab its frame: context menu, background, marker for updates and close button, around
 * the content passed as children. Clicks on the frame focus the tab and a middle click closes it,
 * both through tabManager and both ignored during a drag. The sizes that decide what is visible
 * refer to the width of the surrounding container, and the hover and focus styles to the group
 * named tab, so the frame has to stand inside an element that provides both, as the items of the
 * tab bar do.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { tabManager } from '../../../projects/tabManager.ts'
import type { Tab } from '../../../projects/tabs.ts'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ContextMenu } from '../../../ui/menus/ContextMenu.tsx'

/**
 * What the tab bar passes to each view. The views hand it on to TabFrame unchanged, except that a
 * view may override isActive.
 */
export interface TabViewProps {
  tab: Tab
  isActive: boolean
  isDragging: boolean
}

interface TabFrameProps extends TabViewProps {
  children: ReactNode
  menu?: ReactNode
  testId?: string
  onClick?: () => void
}

/** The common parts of all tabs. If space is tight, the name gets it, and only the active tab has a close button. */
export function TabFrame({ tab, isActive, isDragging, children, menu, testId, onClick }: TabFrameProps) {
  const { t } = useTranslation()
  const trigger = 'tab_click'
  return (
    <ContextMenu themed content={menu} triggerClassName="h-full">
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: keys go from tab to tab from anywhere */}
      <div
        data-testid={testId}
        onClick={() => {
          // Letting go of a dragged tab can also produce a click, which should not focus it.
          if (isDragging) return
          // The view's own handler runs first, before the focus changes.
          onClick?.()
          tabManager.focus(tab, { trigger })
        }}
        onAuxClick={event => {
          // Button 1 is the middle one; a right click also arrives here and is left to the context
          // menu.
          if (event.button === 1 && !isDragging) tabManager.close(tab, { trigger })
        }}
        onDoubleClick={event => event.stopPropagation()}
        className={cn(
          'relative flex h-full items-center gap-1 overflow-hidden rounded-t-sm px-[6px] text-13 @min-[96px]:gap-2 @min-[96px]:px-2',
          'ring-pukeko ring-inset group-focus-visible/tab:ring-2',
          isActive
            ? 'bg-backgroundGray text-stealthBomber dark:bg-kahu dark:text-white'
            : isDragging
              ? 'bg-cinderBlock text-gumboot dark:bg-kahu dark:text-cinderBlock'
              : 'text-gumboot hover:bg-black/5 dark:text-cinderBlock dark:hover:bg-white/10',
        )}
      >
        <div
          className={cn(
            'flex min-w-0 grow items-center gap-2',
            isActive && tab.type !== 'draft' && 'hidden @min-[40px]:flex',
          )}
        >
          {children}
        </div>
        {tab.hasUpdates && (
          <span className="absolute top-1 right-1 size-[7px] shrink-0 rounded-full bg-pukeko @min-[120px]:static" />
        )}
        <button
          type="button"
          aria-label={t('tabBar.closeTab.ariaLabel')}
          tabIndex={-1}
          onClick={event => {
            // Without this the click would go on to the frame and focus the tab that is being
            // closed.
            event.stopPropagation()
            tabManager.close(tab, { trigger })
          }}
          className={cn(
            'size-4 shrink-0 @min-[96px]:size-[18px] place-items-center rounded-3 hover:bg-black/10 dark:hover:bg-white/15',
            isActive ? 'mx-auto grid' : 'hidden @min-[61px]:group-hover/tab:grid @min-[120px]:grid',
          )}
        >
          <X size={12} aria-hidden />
        </button>
      </div>
    </ContextMenu>
  )
}
