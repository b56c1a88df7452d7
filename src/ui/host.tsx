import { domAnimation, LazyMotion } from 'motion/react'
import { type ComponentType, createContext, type ReactNode, useContext } from 'react'
import type { AnalyticsTopic } from '../core/analyticsTopics.ts'
import type { ShortcutRecord } from './keys/shortcuts.ts'
import type { Dialogs } from './modal/requests.ts'
import type { Toast } from './toasts/queue.ts'

export type Theme = 'light' | 'dark'

/**
 * What the interface kit needs from the application. The application provides one record that never changes. Values
 * that can change are read through hooks, so that a view renders again only for those it uses.
 */
export interface UiHost {
  /** Returns the current theme. It already takes account of the preference, the system's theme and the feature flag. */
  useTheme(): Theme
  /** Lets the user choose the theme on screens that have no preferences yet. */
  ThemeChoice: ComponentType
  /** Shown at the bottom of the home pages. */
  HomeFooter: ComponentType<{ analyticsLocation: 'projects' | 'profiles' }>
  useToastSurroundings(): ToastSurroundings
  /** Returns the toasts of running work. They stay above the others until it is done. */
  useProgressToasts(): readonly Toast[]
  /** Listens to a message of the main process while the calling view is mounted. */
  useIpcListener(channel: 'show-toast' | 'clear-toast', listener: (...args: never[]) => void): void
  /** Returns the type of the guidance prompt on screen. */
  useShownPrompt(): string | null
  /** Returns the key combination of a command, as its key caps show it. */
  useShortcut(command: string): ShortcutRecord | null
  /** Shows the keys that do the same as a click. */
  showShortcutToast(command: string, suffix?: ReactNode): void
  /** The views of all dialogs, keyed by their type. */
  dialogs: Dialogs
  /** Opens an address in the system's browser. */
  openLink(url: string): void
  /** Asks for a folder, which the photographer may create. Resolves with undefined when cancelled. */
  chooseFolder(options: { buttonLabel?: string; message?: string; startIn?: string }): Promise<string | undefined>
  showInFileManager(path: string): void
  /** Sends what helps to find the fault, and opens the support chat. */
  contactSupport(): void
  restartApp(): void
  trackEvent(topic: AnalyticsTopic, data: object): void
}

export interface ToastSurroundings {
  /** Whether the grid, the loupe or the scenes view is open. */
  isProjectView: boolean
  /** Whether the info, crop or preset panel is open. */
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

/** Mount it once around the page. Members that the host leaves out do nothing. */
export function UiHostProvider({ host, children }: { host: Partial<UiHost>; children: ReactNode }) {
  return (
    <HostContext value={{ ...bareHost, ...host }}>
      <LazyMotion features={domAnimation} strict>
        {children}
      </LazyMotion>
    </HostContext>
  )
}
