import { domAnimation, LazyMotion } from 'motion/react'
import { type ComponentType, createContext, type ReactNode, useContext } from 'react'
import type { AnalyticsTopic } from '../core/analyticsTopics.ts'
import type { ShortcutRecord } from './keys/shortcuts.ts'
import type { Dialogs } from './modal/requests.ts'
import type { Toast } from './toasts/queue.ts'

export type Theme = 'light' | 'dark'

/**
 * What the kit needs of the application around it. The app frame hands over one record that never changes; what can
 * change is read through hooks, so that a view redraws only for what it uses.
 */
export interface UiHost {
  /** The theme in force: the preference, the system's theme and the feature flag are weighed already. */
  useTheme(): Theme
  /** Chooses the theme on screens that have no preferences yet. */
  ThemeChoice: ComponentType
  /** At the foot of the home pages. */
  HomeFooter: ComponentType<{ analyticsLocation: 'projects' | 'profiles' }>
  useToastSurroundings(): ToastSurroundings
  /** Of work that goes on: they stand above the others until it is done. */
  useProgressToasts(): readonly Toast[]
  /** Hears a message of the main process while the calling view is there. */
  useIpcListener(channel: 'show-toast' | 'clear-toast', listener: (...args: never[]) => void): void
  /** The type of the guidance prompt on screen. */
  useShownPrompt(): string | null
  /** The key combination of a command, as its key caps show it. */
  useShortcut(command: string): ShortcutRecord | null
  /** Shows the keys that would have done the same. */
  showShortcutToast(command: string, suffix?: ReactNode): void
  /** Dialogs by their type. */
  dialogs: Dialogs
  /** Opens an address in the system's browser. */
  openLink(url: string): void
  /** Asks for a folder; the photographer may create one. Nothing when cancelled. */
  chooseFolder(options: { buttonLabel?: string; message?: string; startIn?: string }): Promise<string | undefined>
  showInFileManager(path: string): void
  /** Sends what helps to find the fault, and opens the chat. */
  contactSupport(): void
  restartApp(): void
  trackEvent(topic: AnalyticsTopic, data: object): void
}

export interface ToastSurroundings {
  /** The grid, the loupe or the scenes view. */
  isProjectView: boolean
  /** The info, crop or pre-edit panel is open. */
  isSidePanelOpen: boolean
}
const bareHost: UiHost = {
  useTheme: () => 'light',
  ThemeChoice: () => null,
  HomeFooter: () => null,
  useToastSurroundings: () => ({ isProjectView: false, isSidePanelOpen: false }),
  useProgressToasts: () => [],
  useIpcListener() {},
  useShownPrompt: () => null,
  useShortcut: () => null,
  showShortcutToast() {},
  dialogs: {},
  openLink: url => void window.open(url),
  chooseFolder: async () => undefined,
  showInFileManager() {},
  contactSupport() {},
  restartApp: () => location.reload(),
  trackEvent() {},
}
const HostContext = createContext(bareHost)

export const useUiHost = () => useContext(HostContext)

/** Stands once around the page. Members that the host leaves out do nothing. */
export function UiHostProvider({ host, children }: { host: Partial<UiHost>; children: ReactNode }) {
  return (
    <HostContext value={{ ...bareHost, ...host }}>
      <LazyMotion features={domAnimation} strict>
        {children}
      </LazyMotion>
    </HostContext>
  )
}
