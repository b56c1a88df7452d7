import { PreferencesModal } from '../commands/views/preferences/PreferencesModal.tsx'
import { DemoModePreferences } from '../home/views/DemoModePreferences.tsx'
import { FilenamePreferences } from '../ingest/views/FilenamePreferences.tsx'

/** With what higher rooms let the photographer set. */
export function Preferences({ initialMenuItemId }: { initialMenuItemId?: string }) {
  return (
    <PreferencesModal
      initialMenuItemId={initialMenuItemId}
      demoMode={<DemoModePreferences />}
      fileNames={<FilenamePreferences />}
    />
  )
}
