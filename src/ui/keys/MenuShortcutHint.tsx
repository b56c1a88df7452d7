import { useUiHost } from '../host.tsx'

/** The keys of a command, at the right end of a menu item that does the same. */
export function MenuShortcutHint({ shortcut }: { shortcut: string }) {
  const keys = useUiHost().useShortcut(shortcut)
  if (!keys) return null
  return <kbd className="ml-auto shrink-0 pl-6 font-medium font-sans text-12 dark:opacity-60">{keys.comboString}</kbd>
}
