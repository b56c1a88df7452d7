import { PreferencesModal } from '../commands/views/preferences/PreferencesModal.tsx'
import { DemoModePreferences } from '../home/views/DemoModePreferences.tsx'

/** With the screen that deals with whole shoots. */
export function Preferences({ initialMenuItemId }: { initialMenuItemId?: string }) {
  return <PreferencesModal initialMenuItemId={initialMenuItemId} demoMode={<DemoModePreferences />} />
}
