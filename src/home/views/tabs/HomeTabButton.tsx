/*
 * Draws the button at the start of the tab bar that leads back to the home page. It opens nothing
 * itself: it blurs the active tab, and the store's null activeTabId is what counts as being home,
 * which also gives the button its active look. The route decides only whether the tooltip speaks
 * of styles or of projects. A right click offers to close all tabs.
 */
import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { routes } from '../../../core/routes.ts'
import type { RootState } from '../../../core/store.ts'
import { selectRoute } from '../../../core/surroundings.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ContextMenu } from '../../../ui/menus/ContextMenu.tsx'
import { LogoMark } from '../../../ui/pictures/LogoMark.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { CloseAllTabsItem } from './menus.tsx'

/**
 * The double click is stopped at the button so that no element around the tab bar reacts to it as
 * well.
 */
export function HomeTabButton() {
  const { t } = useTranslation()
  const route = useSelector(selectRoute)
  const isStylesHome = route.startsWith(routes.stylesHome)
  // Subscribes to the comparison instead of the id, so switching from one tab to another does not
  // render the button again.
  const isHome = useSelector(({ tabBar }: RootState) => tabBar.activeTabId === null)
  const isTinted = useInternalTint()
  return (
    <ContextMenu themed content={<CloseAllTabsItem />} triggerClassName="h-[34px] shrink-0">
      <Tooltip
        text={
          <Message id={isStylesHome ? 'tabBar.orvelleLogo.tooltip.styles' : 'tabBar.orvelleLogo.tooltip.projects'} />
        }
        orientation="right"
        hideOnClick
        className="h-full"
      >
        <button
          type="button"
          aria-label={t('tabBar.home.ariaLabel')}
          data-testid="go-to-home"
          onClick={() => tabManager.blur({ trigger: 'home_button_click' })}
          onDoubleClick={event => event.stopPropagation()}
          className={cn(
            'grid w-[42px] place-items-center rounded-t-sm',
            isHome ? 'bg-backgroundGray dark:bg-kahu' : 'hover:bg-black/5 dark:hover:bg-white/10',
          )}
        >
          <span className={cn(tessaryApi.prototypeName && 'rounded-3 bg-gengar p-1')}>
            <LogoMark className={cn('block', isTinted && 'hue-rotate-90')} />
          </span>
        </button>
      </Tooltip>
    </ContextMenu>
  )
}

/** Whether the button is tinted, which marks internal builds. Alt+M hides the tint for screenshots. */
function useInternalTint(): boolean {
  const isInternalBuild = tessaryApi.environment.bundleId.endsWith('.internal')
  const [isTinted, setTinted] = useState(isInternalBuild)
  useEffect(() => {
    if (!isInternalBuild) return
    const toggle = ({ altKey, code }: KeyboardEvent) => {
      // The code names the physical key, so this works even where Alt changes the character that
      // is typed. Pressing it again brings the tint back.
      if (altKey && code === 'KeyM') setTinted(tinted => !tinted)
    }
    addEventListener('keydown', toggle)
    // Removal needs the same function object that was added, which is why toggle is created inside
    // the effect.
    return () => removeEventListener('keydown', toggle)
  }, [isInternalBuild])
  return isTinted
}
