import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import { platform } from '../../core/platform.ts'
import { menuKeys } from '../model/menu.ts'
import { selectEffectiveShortcuts } from '../select.ts'

/** Sends the menu's current keys to the main process. The menu itself is drawn when it opens. */
export function SystemMenuSync() {
  const shortcuts = useSelector(selectEffectiveShortcuts)
  useEffect(() => tessaryApi.messages.send('update-system-menu-state', menuKeys(shortcuts, platform)), [shortcuts])
  return null
}
