/*
 * Draws the window's top strip and decides from the route, the environment and a feature flag
 * which controls appear in it. The app menu and the account button need an app route, the tab bar
 * is left out on the error page, and MiniApcPill and the version badge are also held back while
 * the first project is created. The window buttons and a double click on the empty strip both go
 * out through `sendMenuAction`, so they share one path for maximizing.
 */
import { Minus, Square, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { useLocation } from 'react-router'
import { useFeatureFlag } from '../../clients/flags/useFlags.ts'
import { MainAppMenuButton, sendMenuAction } from '../../commands/views/MainAppMenuButton.tsx'
import { isAppRoute, routes } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { useDemoModeActions } from '../../home/demoMode.tsx'
import { TabBar } from '../../home/views/tabs/TabBar.tsx'
import { HelpMenu } from '../../onboarding/help/HelpMenu.tsx'
import { PrototypesMenu } from '../../onboarding/prototypes/PrototypesMenu.tsx'
import { MiniApcPill } from '../../training/views/pill/MiniApcPill.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { AccountMenuButton } from './AccountMenuButton.tsx'

/** The strip at the top of the window. It replaces the system's title bar where there is none. */
export function TitleBar() {
  const route = useSelector(selectRoute)
  const isInApp = isAppRoute(route)
  // Router state belongs to the current history entry and is null when none was given, hence the
  // `?.`. Navigating on without this state ends the special case.
  const isCreatingFirstProject = !!useLocation().state?.creatingFirstProject
  const { enabled: hasAutomaticPresets } = useFeatureFlag('automaticStyleCreation')
  // Without a system title bar, a Mac gets the wide left padding `pl-20`, and other platforms get
  // WindowsWindowControls at the right. With a system title bar, neither happens.
  const { isMac, hasTitleBar } = tessaryApi.environment
  const { resetDemoData } = useDemoModeActions()
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a title bar answers a double click, as everywhere
    <header
      onMouseDown={event => event.preventDefault()} // keeps the keyboard focus on the photographs
      onDoubleClick={({ target }) => isControl(target) || sendMenuAction('MAXIMIZE_WINDOW')}
      className={`fixed inset-x-0 top-0 z-20 flex h-(--title-bar-height) select-none items-center gap-3 pr-3 dark:bg-plagueis dark:text-arcticFox ${isMac && !hasTitleBar ? 'pl-20' : 'pl-3'} ${isInApp ? 'bg-ballBearing' : 'bg-arcticFox'}`}
    >
      {isInApp && <MainAppMenuButton />}
      {route !== routes.errorPage && <TabBar />}
      <div className="ml-auto flex shrink-0 items-center gap-3">
        {isInApp && !isCreatingFirstProject && hasAutomaticPresets && <MiniApcPill />}
        {isInApp && !isCreatingFirstProject && <EngineVersionBadge />}
        <PrototypesMenu />
        <HelpMenu resetDemoData={resetDemoData} />
        {isInApp && <AccountMenuButton />}
        {!isMac && !hasTitleBar && <WindowsWindowControls />}
      </div>
    </header>
  )
}

/**
 * Keeps a double click on a control from also maximizing the window. The check is for `Element`
 * and not `HTMLElement` because the icons are SVG: a click may land on a line inside the icon, and
 * `closest` climbs from there to the button.
 */
const isControl = (target: EventTarget) =>
  target instanceof Element && !!target.closest('button, [role=tab], [role=menu]')

/** Shows the versions in internal builds. */
function EngineVersionBadge() {
  const { app, environment } = tessaryApi
  // Only the end of the id counts: `app.internal` shows the badge, `app.internal.beta` does not.
  if (!environment.bundleId.endsWith('.internal')) return null
  return (
    <span className="truncate border-current/30 border-l pl-3 text-11">
      {app.version}, Quorrin: {environment.quorrinVersion}
    </span>
  )
}

function WindowsWindowControls() {
  const { t } = useTranslation()
  return (
    <div className="flex gap-2">
      <WindowControl action="MINIMIZE_WINDOW" label={t('toolbar.windowsControls.button.minimize.tooltip')}>
        <Minus size={14} />
      </WindowControl>
      <WindowControl action="MAXIMIZE_WINDOW" label={t('toolbar.windowsControls.button.maximize.tooltip')}>
        <Square size={11} />
      </WindowControl>
      <WindowControl action="QUIT" label={t('toolbar.windowsControls.button.close.tooltip')} isLast>
        <X size={15} />
      </WindowControl>
    </div>
  )
}

/**
 * `isLast` changes nothing but the tooltip, which is aligned to the right because the last button
 * stands near the window's edge.
 */
function WindowControl(props: { action: string; label: string; isLast?: boolean; children: ReactNode }) {
  const { action, label, isLast, children } = props
  return (
    <Tooltip text={label} alignment={isLast ? 'right' : 'center'} hideOnClick>
      <button
        type="button"
        aria-label={label}
        onClick={() => sendMenuAction(action)}
        className="flex size-[22px] items-center justify-center rounded-3 hover:bg-black/10 dark:hover:bg-white/15"
      >
        {children}
      </button>
    </Tooltip>
  )
}
