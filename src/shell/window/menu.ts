import type { AppWindow, EditCommand, WindowState } from '../../../platform/runtime/types.ts'
import { LESSONS, PRODUCT_HELP } from '../addresses.ts'
import type { MenuAction, mainMenuActions } from '../channels.ts'
import {
  ALLOW_APP_UPDATES,
  isBenchmarkTest,
  isDevBuild,
  isDevMode,
  isInternalBuild,
  openDevtools,
  version,
} from '../environment.ts'
import { mainMessages } from '../messages.ts'
import { askBeforeReloading } from '../quit.ts'
import { runtime } from '../runtime.ts'
import { store } from '../store.ts'
import { downloadSupportPack } from '../support/supportPack.ts'
import { checkForUpdates } from '../updates/updates.ts'

const actions: Record<(typeof mainMenuActions)[number], (window: AppWindow) => unknown> = {
  RELOAD: askBeforeReloading,
  OPEN_ABOUT: () =>
    runtime.showMessage({ message: `Orvelle Tessary${edition}`, detail: `Version ${version}`, buttons: ['OK'] }),
  QUIT: () => runtime.quit(),
  CHECK_FOR_UPDATES: () =>
    ALLOW_APP_UPDATES && checkForUpdates({ notify: true, waitForInactive: false, isAsked: true }),
  SIGN_OUT: () => mainMessages.send('log-out'),
  TOGGLE_FULLSCREEN: window => toggle(window, 'fullscreen'),
  MAXIMIZE_WINDOW: window => toggle(window, 'maximized'),
  MINIMIZE_WINDOW: window => window.place.setState('minimized'),
  HIDE_APP: window => window.arrange('hide'),
  HIDE_OTHER_APPS: window => window.arrange('hide others'),
  SHOW_ALL_APPS: window => window.arrange('show all'),
  BRING_ALL_TO_FRONT: window => window.arrange('to front'),
  OPEN_LESSONS: () => runtime.openExternal(LESSONS),
  OPEN_HELP: () => runtime.openExternal(PRODUCT_HELP),
  DOWNLOAD_SUPPORT_PACK: () => downloadSupportPack(),
  SYSTEM_UNDO: edit('undo'),
  SYSTEM_REDO: edit('redo'),
  SYSTEM_COPY: edit('copy'),
  SYSTEM_CUT: edit('cut'),
  SYSTEM_PASTE: edit('paste'),
  SYSTEM_SELECT_ALL: edit('selectAll'),
  TOGGLE_DEV_TOOLS: window => isBenchmarkTest || window.toggleDeveloperTools(),
}

const edition = isDevBuild || isDevMode ? ' (Dev)' : isInternalBuild ? ' (Internal)' : ''

/** Handles menu actions. The page builds and draws the menu, and the bridge matches its shortcuts. */
export function initSystemMenu(): void {
  mainMessages.on('html-system-menu-item-clicked', (action, more) => handleMenuAction({ ...more, action }))
  if (isDevMode && openDevtools) store.getMainWindow()?.toggleDeveloperTools()
}

export function handleMenuAction({ action, payload, accelerator, triggeredByAccelerator }: MenuAction): unknown {
  const window = store.getMainWindow()
  if (!window) return
  if (Object.hasOwn(actions, action)) return actions[action as keyof typeof actions](window)
  mainMessages.send('system-menu-item-clicked', { action, payload, accelerator, triggeredByAccelerator })
}

function edit(command: EditCommand): (window: AppWindow) => void {
  return window => window.edit(command)
}

async function toggle(window: AppWindow, state: WindowState): Promise<void> {
  await window.place.setState((await window.place.state()) === state ? 'normal' : state)
}
